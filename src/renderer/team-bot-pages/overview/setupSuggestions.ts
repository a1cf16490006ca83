const SLACK_SUGGESTION_ID = 'setup:slack';
const TEAMS_SUGGESTION_ID = 'setup:teams';
const MOST_ROWS = 3;

export type SetupSuggestionRow<Step, Suggestion> =
  { kind: 'slack'; id: string; step: Step } | { kind: 'written'; id: string; suggestion: Suggestion };

export type SetupSuggestions<Step, Suggestion> =
  { kind: 'undecided' | 'empty' } | { kind: 'shown'; rows: SetupSuggestionRow<Step, Suggestion>[] };

/** What a Bot's overview offers next, but for what the user has dismissed. */
export function setupSuggestionsOf<Step, Suggestion extends { id: string }>(
  gate: 'unknown' | 'off' | 'on',
  offer: { kind: 'pending' | 'none' } | { kind: 'offered'; step: Step; teams?: Step },
  written: readonly Suggestion[],
  retiredIds: readonly string[],
): SetupSuggestions<Step, Suggestion> {
  if (gate !== 'on') return { kind: gate === 'unknown' ? 'undecided' : 'empty' };
  const isWanted = (id: string) => !retiredIds.includes(id);
  if (offer.kind === 'pending' && [SLACK_SUGGESTION_ID, TEAMS_SUGGESTION_ID].some(isWanted))
    return { kind: 'undecided' };

  const all: SetupSuggestionRow<Step, Suggestion>[] = [];
  if (offer.kind === 'offered') {
    all.push({ kind: 'slack', id: SLACK_SUGGESTION_ID, step: offer.step });
    if (offer.teams !== undefined) all.push({ kind: 'slack', id: TEAMS_SUGGESTION_ID, step: offer.teams });
  }
  for (const suggestion of written) all.push({ kind: 'written', id: suggestion.id, suggestion });
  const rows = all.filter(({ id }) => isWanted(id)).slice(0, MOST_ROWS);
  return rows.length > 0 ? { kind: 'shown', rows } : { kind: 'empty' };
}
