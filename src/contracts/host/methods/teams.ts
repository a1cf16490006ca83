import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { choice, flag, number, text } from '../../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcNullable, rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import type { AccessGroup } from '../botAccess.ts';
import type {
  SelectedTeam,
  TeamInviteEligibility,
  TeamMember,
  TeamMemberPolicy,
  TeamMembership,
} from '../teams.ts';
import type { ReferralStatus } from '../usage.ts';

const inviteSurface = choice('profile_menu', 'settings');

export type ReferralOutcome =
  | { kind: 'sent' }
  /** The invite may have gone out. */
  | { kind: 'unconfirmed' }
  | { kind: 'not-eligible' | 'invalid-email' | 'self-invite' | 'unavailable' }
  | { kind: 'rate-limited'; retryAfterMs: number | null };

export const teamMethods = {
  getMivrenSelectedTeam: rpcMethod<SelectedTeam>().noArgs,
  selectMivrenTeam: rpcMethod().args({ teamId: number }),
  ackMivrenTeamFallback: rpcMethod().args({
    notice: rpcObject({
      fromTeamId: number,
      fromTeamName: rpcNullable(text),
      toTeam: rpcNullable(rpcObject({ id: number, name: text })),
    }),
  }),
  listMivrenTeamMemberships: rpcMethod<TeamMembership[]>().noArgs,
  listMivrenTeamMembers: rpcMethod<TeamMember[]>().args({ teamId: number }),
  listMivrenTeamGroups: rpcMethod<AccessGroup[]>().args({ teamId: number }),
  /** Null for an account in no team. */
  getTeamMemberPolicy: rpcMethod<TeamMemberPolicy | null>().noArgs,

  // Invites to a team
  getMivrenTeamInviteEligibility: rpcMethod<TeamInviteEligibility>().noArgs,
  getMivrenTeamInviteLink: rpcMethod<{ inviteLink: string }>().args({
    teamId: number,
    surface: inviteSurface,
  }),
  /** The addresses, as they were given. `unsure`: there was no answer, so the invite may have gone out. */
  sendMivrenTeamInvites: rpcMethod<Record<'sent' | 'failed' | 'unsure', string[]>>().args({
    teamId: number,
    emails: rpcArray(text),
    surface: inviteSurface,
  }),

  // Invites to the product
  getMivrenBonfireStatus: rpcMethod<ReferralStatus>().args({ refresh: flag }),
  createMivrenBonfireInvite: rpcMethod<{ url: string }>().noArgs,
  sendMivrenBonfireInvite: rpcMethod<ReferralOutcome>().args({ email: text, idempotencyKey: text }),
};
