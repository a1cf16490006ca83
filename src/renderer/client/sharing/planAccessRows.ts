import type { AccessEntry, AgentAccess, AgentAccessPrincipal } from '../../../contracts/host/botAccess.ts';
import {
  accessPrincipalOf,
  accessRoleOf,
  areSameGrants,
  entryKeyOf,
  grantsOf,
  TEAM_KEY,
} from './accessEntries.ts';
import type { ShareRowChange } from './accessRows.ts';
import type { GrantableRole, ShareAudience } from './vocabulary.ts';

export type AccessList = Pick<AgentAccess, 'entries' | 'teamRowOn' | 'creatorUserId'>;

export interface AccessConfirmation {
  kind: 'team-manager-add' | 'manager-add' | 'manager-removal' | 'limit-to-list' | 'use-removal';
  /** The key of the row that it asks about. */
  subject: string;
  /** Whoever loses access has managed the Bot until then. */
  endsManaging?: boolean;
}

export interface PlannedRows {
  /** The whole list, since a write replaces it. */
  entries: AccessEntry[];
  confirmation: AccessConfirmation | null;
}

type Grants = Map<string, AccessEntry>;

const ORGANIZATION_KEY = entryKeyOf({ kind: 'organization' });

/** Null when nothing would change. The team row of a Bot that isn't published yet counts as off. */
export function planAccessRows(
  list: AccessList,
  audience: ShareAudience,
  edit: ShareRowChange,
): PlannedRows | null {
  const before = grantsOf({ ...list, teamRowOn: list.teamRowOn && audience === 'shared' });
  const after = applyEdit(before, edit, `person:${list.creatorUserId}`);
  if (areSameGrants(before, after)) return null;
  return { entries: [...after.values()], confirmation: confirmationOf(before, after, edit) };
}

export const isSameConfirmation = (a: AccessConfirmation | null, b: AccessConfirmation | null): boolean =>
  a?.kind === b?.kind && a?.subject === b?.subject;

function applyEdit(before: Grants, edit: ShareRowChange, ownerKey: string): Grants {
  const grants = new Map(before);
  const grant = (principal: AgentAccessPrincipal, role: GrantableRole) =>
    grants.set(entryKeyOf(principal), { principal, role: accessRoleOf(role) });

  if (edit.kind === 'set-organization-row') {
    grants.delete(TEAM_KEY);
    grant({ kind: 'organization' }, edit.role);
  } else if (edit.kind === 'set-team-row') {
    if (edit.clearsOrganization) grants.delete(ORGANIZATION_KEY);
    if (edit.on) grant({ kind: 'team' }, edit.role);
    else if (edit.clearsList) return new Map([...grants].filter(([key]) => key === ownerKey));
    else grants.delete(TEAM_KEY);
  } else {
    const principal = accessPrincipalOf(edit.principal);
    const key = entryKeyOf(principal);
    if (key === ownerKey) return grants;
    if (edit.kind === 'remove') grants.delete(key);
    // A new role mustn't bring back somebody who was removed meanwhile.
    else if (edit.kind === 'add' || grants.has(key)) grant(principal, edit.role);
  }
  return grants;
}

function confirmationOf(before: Grants, after: Grants, edit: ShareRowChange): AccessConfirmation | null {
  const manages = (grants: Grants, key: string) => grants.get(key)?.role === 'manager';
  const promoted = [...after.keys()].find((key) => manages(after, key) && !manages(before, key));
  if (promoted)
    return { kind: promoted === TEAM_KEY ? 'team-manager-add' : 'manager-add', subject: promoted };
  // The organization includes the team, so nobody loses access when its row takes the place of the team's.
  if (edit.kind !== 'set-organization-row') {
    const removed = [...before.keys()].filter((key) => !after.has(key));
    const subject = removed.includes(TEAM_KEY) ? TEAM_KEY : removed[0];
    if (subject)
      return {
        kind: subject === TEAM_KEY ? 'limit-to-list' : 'use-removal',
        subject,
        endsManaging: manages(before, subject),
      };
  }
  const demoted = [...before.keys()].find((key) => manages(before, key) && !manages(after, key));
  return demoted ? { kind: 'manager-removal', subject: demoted } : null;
}
