import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import type { TeamFallback } from '../../../contracts/host/teams.ts';

export interface Team {
  id: number;
  name: string;
}

/** What a decision about the team is made from. */
export interface TeamFacts {
  /** Account that the team and the memberships belong to. */
  tokenScope: AccountScope;
  storedTeamId: number | null;
  memberships: readonly Team[];
  /** The teams that could be selected now, the best one first. */
  candidates: readonly Team[];
  /** Whether users are always to work in a team. */
  scopeGate: 'on' | 'off' | 'unread';
}

export type TeamResolution =
  | { kind: 'no-selection' }
  | { kind: 'kept'; team: Team }
  | { kind: 'fell-back'; fromTeamId: number; toTeam: Team }
  | { kind: 'cleared'; fromTeamId: number };

/** What has become of the stored choice. */
export function resolveStoredTeam({ storedTeamId, memberships, candidates }: TeamFacts): TeamResolution {
  if (storedTeamId === null) return { kind: 'no-selection' };
  const team = memberships.find(({ id }) => id === storedTeamId);
  if (team) return { kind: 'kept', team };
  const [toTeam] = candidates;
  return toTeam
    ? { kind: 'fell-back', fromTeamId: storedTeamId, toTeam }
    : { kind: 'cleared', fromTeamId: storedTeamId };
}

export const fallbackNotice = (
  { fromTeamId, toTeam }: { fromTeamId: number; toTeam?: Team },
  known: readonly Team[],
): TeamFallback => ({
  fromTeamId,
  fromTeamName: known.find(({ id }) => id === fromTeamId)?.name ?? null,
  toTeam: toTeam ? { id: toTeam.id, name: toTeam.name } : null,
});
