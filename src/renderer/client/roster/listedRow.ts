import type { TeamAgent } from '../../../contracts/host/serverRoster.ts';
import { type AgentRow, changeRow, isServerHosted, SERVER_HARNESS } from './agentRow.ts';
import { type ActivityOverlay, applyTemporalLiveState } from './liveOverlay.ts';
import { mergeServerIntoBoxRow, SERVER_FIELDS, withFallback, withSavedFacts } from './mergeRows.ts';
import { type HiddenRecord, withHidden } from './serverHidden.ts';
import type { ServerListing } from './serverRoster.ts';
import { mergeServerAgentRow, rowOfTeamAgent, stripTeamFacts } from './teamFacts.ts';

/** What each source has of one Bot. */
export interface RowSources {
  box: AgentRow | undefined;
  server: AgentRow | undefined;
  team: TeamAgent | undefined;
  /** Row of a Bot that was made on this page a moment ago. */
  seed: AgentRow | undefined;
  /** Row that was saved in the last run. */
  saved: AgentRow | undefined;
  activity: ActivityOverlay | undefined;
  hidden: HiddenRecord | undefined;
  /** Which sources have answered, so that a Bot they don't list is none of theirs. */
  hasBoxAnswered: boolean;
  hasTeamAnswered: boolean;
  serverState: ServerListing['kind'];
}

/** The Bot as its sources together describe it, without the changes that the page still waits for. */
export function listedRowOf(sources: RowSources): AgentRow | undefined {
  const { server, team, seed, saved, activity, hidden } = sources;
  const base = standingBoxRow(sources) ?? standingSavedRow(sources) ?? seed;
  let row = base && server ? mergeServerIntoBoxRow(base, server) : (server ?? base);
  if (row && seed) {
    const harness = row.harness ?? (isServerHosted(seed) ? SERVER_HARNESS : undefined);
    row = changeRow(withFallback(row, seed), { harness });
  }
  if (row && team) row = mergeServerAgentRow(row, team);
  else if (team?.viewerIsOwner === false) row = rowOfTeamAgent(team, saved);
  if (!row) return undefined;
  row = applyTemporalLiveState(row, { activity, isSaved: isRestoredOnly(sources) });
  return hidden && isServerHosted(row) ? withHidden(row, hidden) : row;
}

/** When the source that has the say in this field last changed the Bot. Another one may be ahead of it. */
export function fieldChangedAt(sources: RowSources, field: keyof AgentRow): number | undefined {
  const { box, server, team, activity } = sources;
  if (!SERVER_FIELDS.some((name) => name === field))
    return activity?.client ? activity.client.stateUpdatedAt : box?.updatedAt;
  const isTeams = team?.viewerIsOwner === false || (field === 'botAutoReview' && team?.botAutoReview);
  return isTeams ? team?.updatedAtMs : (server ?? box)?.updatedAt;
}

/** The box may go on listing a server's Bot that was deleted, or that is of another team. */
function standingBoxRow({ box, server, team, seed, saved, serverState }: RowSources): AgentRow | undefined {
  if (!isServerHosted(box) || server || team || seed) return box;
  if (serverState === 'disabled') return box;
  const row = box && saved ? withSavedFacts(box, saved) : box;
  if (serverState === 'holding-previous-team') return saved && row;
  return serverState === 'listed' ? undefined : row;
}

/** Only the saved copy knows of the Bot so far. */
export const isRestoredOnly = (sources: RowSources): boolean =>
  !sources.box && !sources.server && !sources.team && standingSavedRow(sources) !== undefined;

/**
 * A saved row stands in until the Bot's own source has answered. The backend's listings say nothing of the
 * conversation, so the saved row stays beneath them, and the Bot keeps its place and preview.
 */
function standingSavedRow(sources: RowSources): AgentRow | undefined {
  const { saved, server, team, hasBoxAnswered, hasTeamAnswered, serverState } = sources;
  if (!saved) return undefined;
  if (server || (team && isServerHosted(team))) {
    const lent = hasTeamAnswered && !team ? stripTeamFacts(saved) : saved;
    return changeRow(lent, { awaitingUserResponse: null });
  }
  if (saved.viewerIsOwner === false) return hasTeamAnswered ? undefined : saved;
  if (!isServerHosted(saved) || serverState === 'disabled') return hasBoxAnswered ? undefined : saved;
  return serverState === 'listed' ? undefined : saved;
}
