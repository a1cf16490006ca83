// Translates between the pages' words for a grant and the host's.
import type {
  AccessEntry,
  AccessRole,
  AgentAccess,
  AgentAccessPrincipal,
} from '../../../contracts/host/botAccess.ts';
import { type GrantableRole, principalKeyOf, type SharePrincipal } from './vocabulary.ts';

export const accessRoleOf = (role: GrantableRole): AccessRole => (role === 'manager' ? 'manager' : 'user');

export const shareRoleOf = (role: AccessRole): GrantableRole =>
  role === 'manager' ? 'manager' : 'collaborator';

export function accessPrincipalOf(principal: SharePrincipal): AgentAccessPrincipal {
  if (principal.kind === 'person') return { kind: 'user', userId: principal.userId };
  return principal.kind === 'other-team' ? { kind: 'other_team', teamId: principal.teamId } : principal;
}

export const TEAM_KEY = 'team';

export function entryKeyOf(principal: AgentAccessPrincipal): string {
  if (principal.kind === 'team') return TEAM_KEY;
  if (principal.kind === 'user') return principalKeyOf({ ...principal, kind: 'person' });
  return principalKeyOf(principal.kind === 'other_team' ? { ...principal, kind: 'other-team' } : principal);
}

/** The grants by their key, in the backend's order. `teamRowOn` decides whether the team has one. */
export function grantsOf({
  entries,
  teamRowOn,
}: Pick<AgentAccess, 'entries' | 'teamRowOn'>): Map<string, AccessEntry> {
  const grants = new Map(entries.map(({ principal, role }) => [entryKeyOf(principal), { principal, role }]));
  if (!teamRowOn) grants.delete(TEAM_KEY);
  else if (!grants.has(TEAM_KEY)) grants.set(TEAM_KEY, { principal: { kind: 'team' }, role: 'user' });
  return grants;
}

export const areSameGrants = (a: ReadonlyMap<string, AccessEntry>, b: ReadonlyMap<string, AccessEntry>) =>
  a.size === b.size && [...a].every(([key, { role }]) => b.get(key)?.role === role);

/** The list as it would be read after these entries were written. */
export const listOf = (entries: AccessEntry[]): Pick<AgentAccess, 'entries' | 'teamRowOn'> => ({
  entries,
  teamRowOn: entries.some(({ principal }) => principal.kind === 'team'),
});
