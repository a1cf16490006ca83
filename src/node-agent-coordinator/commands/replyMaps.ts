import type { OfferedTeams } from '../../contracts/coordinator/skillPublishing.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { TambGatewayCommandError } from '../gateway/failures.ts';

/** The teams of the account to which the server lets the user publish. */
export function filterOfferedTeams(
  accountTeams: readonly { teamId: number; name: string }[],
  offer: { teamIds: readonly number[]; unavailableReasonKind?: string },
): OfferedTeams {
  const teams = accountTeams
    .filter(({ teamId }) => offer.teamIds.includes(teamId))
    .map(({ teamId, name }) => ({ teamId, name }));
  if (teams.length > 0) return { teams, unavailableReason: null };
  const kind = offer.unavailableReasonKind ?? (accountTeams.length === 0 ? 'team_required' : undefined);
  return { teams, unavailableReason: null, ...(kind && { unavailableReasonKind: kind }) };
}

export interface PackedSkill {
  teamId: number;
  name: string;
  displayName: string;
  description: string;
  pluginTarGzBase64: string;
}

export function parsePackedSkillReply(value: unknown): PackedSkill {
  const { teamId, name, displayName, description, pluginTarGzBase64 } = isUnknownRecord(value) ? value : {};
  const skill = { teamId, name, displayName, description, pluginTarGzBase64 };
  const isValid = Object.entries(skill).every(
    ([member, held]) => typeof held === (member === 'teamId' ? 'number' : 'string'),
  );
  if (!isValid) throw new TambGatewayCommandError('Invalid packed skill reply');
  return skill as PackedSkill;
}

/** A gateway that names no outcome has done as it was told; one that names another has its reason. */
function virtualCardOutcome(reply: unknown, args: unknown): unknown {
  if (isUnknownRecord(reply) && typeof reply.status === 'string') return reply;
  return { status: isUnknownRecord(args) && args.resolution === 'approved' ? 'approved' : 'denied' };
}

/** What the box's answer to a few methods means. */
export const boxReplyReaders: Readonly<Record<string, (reply: unknown, args: unknown) => unknown>> = {
  resolveVirtualCardApproval: virtualCardOutcome,
  packSkillForPublish: parsePackedSkillReply,
};
