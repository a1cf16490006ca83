import type { MessageInitShape } from '@bufbuild/protobuf';
import type { AccessEntry, AccessRole, AgentAccessPrincipal } from '../../../contracts/host/botAccess.ts';
import { unreachable } from '../../../foundation/errors/unreachable.ts';
import {
  type OrvoBotAccessPrincipal,
  type OrvoBotAccessPrincipalSchema,
  OrvoBotAccessRole,
} from '../../../proto/duzaziru/v1/agent_access_pb.js';

export const isDirectoryId = (id: number): boolean => Number.isSafeInteger(id) && id > 0;

const WIRE_ROLES = { user: OrvoBotAccessRole.USER, manager: OrvoBotAccessRole.MANAGER };

export const roleOf = (wire: OrvoBotAccessRole): AccessRole | undefined =>
  (['user', 'manager'] as const).find((role) => WIRE_ROLES[role] === wire);

/** Undefined for an entry that only a newer app understands. */
export function entryOf(wire: OrvoBotAccessPrincipal): AccessEntry | undefined {
  const principal = principalOf(wire);
  const role = roleOf(wire.role);
  if (!principal || !role) return undefined;
  const { invitedAsEmail } = wire;
  return { principal, role, ...(principal.kind === 'user' && invitedAsEmail && { invitedAsEmail }) };
}

function principalOf({ principal }: OrvoBotAccessPrincipal): AgentAccessPrincipal | undefined {
  switch (principal.case) {
    case 'team':
    case 'organization':
      return { kind: principal.case };
    case 'userId':
      return isDirectoryId(principal.value) ? { kind: 'user', userId: principal.value } : undefined;
    case 'otherTeamId':
      return isDirectoryId(principal.value) ? { kind: 'other_team', teamId: principal.value } : undefined;
    case 'groupId':
      return principal.value > 0n ? { kind: 'group', groupId: String(principal.value) } : undefined;
    default:
      return undefined;
  }
}

export function wireEntryOf(entry: AccessEntry): MessageInitShape<typeof OrvoBotAccessPrincipalSchema> {
  const { principal } = entry;
  const role = WIRE_ROLES[entry.role];
  switch (principal.kind) {
    case 'team':
      return { role, principal: { case: 'team', value: {} } };
    case 'organization':
      return { role, principal: { case: 'organization', value: {} } };
    case 'user':
      return { role, principal: { case: 'userId', value: principal.userId } };
    case 'other_team':
      return { role, principal: { case: 'otherTeamId', value: principal.teamId } };
    case 'group':
      return { role, principal: { case: 'groupId', value: BigInt(principal.groupId) } };
    default:
      return unreachable(principal);
  }
}
