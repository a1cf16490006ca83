import { Code } from '@connectrpc/connect';
import { findSystemErrno } from '../../../foundation/errors/errorCause.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import { TeamMemberBillingTier, TeamRole } from '../../../proto/duzaziru/v1/account_pb.js';
import {
  MOST_TEAM_INVITES,
  type TeamInviteEligibility,
  type TeamMembership,
} from '../../../contracts/host/teams.ts';
import { isConnectError } from '../backend/connectErrors.ts';
import { isAnswerLost } from '../backend/repeatLostWrites.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { accessForTeam, dashboardClient, shortTimeout } from './dashboard.ts';

/** Whether the viewer may bring others into the team. */
export async function fetchTeamInviteEligibility(
  access: BackendAccess,
  { team, viewerCanInviteMembers }: { team: TeamMembership | undefined; viewerCanInviteMembers: boolean },
): Promise<TeamInviteEligibility> {
  if (!team || team.isEnterprise || !team.hasBilling || !viewerCanInviteMembers)
    return { kind: 'ineligible' };
  const { id: teamId } = team;
  const dashboard = dashboardClient(accessForTeam(access, teamId));
  const { isScimSynced, mergedSeatRail } = await dashboard.getTeamMembers({ teamId }, shortTimeout);
  // A team that is synced by SCIM takes its members from elsewhere.
  return isScimSynced ? { kind: 'ineligible' } : { kind: 'eligible', teamId, isUnifiedTeam: mergedSeatRail };
}

const INVITES_IN_FLIGHT = 4;
/** New members begin with the app instead of the website. */
const ONBOARDING = 'orvo-bot-desktop';

export interface TeamInvites {
  teamId: number;
  emails: readonly string[];
  /** Place in the app at which the invites were written. */
  surface: string;
}

type InviteOutcome = 'sent' | 'failed' | 'unsure';

/** After these errors, nothing has left this computer. */
const UNREACHED = ['ECONNREFUSED', 'ENOTFOUND', 'EAI_AGAIN', 'ENETUNREACH', 'EHOSTUNREACH'];

/** Nothing lists the open invites of a team, so a lost answer can't be looked up, and a repeat would mail twice. */
const outcomeOfFailure = (error: unknown): InviteOutcome => {
  const isUnanswered = isAnswerLost(error) || isConnectError(error, Code.DeadlineExceeded);
  return isUnanswered && !isOneOf(UNREACHED, findSystemErrno(error)) ? 'unsure' : 'failed';
};

/** Each invite succeeds or fails by itself. */
export async function sendTeamInvites(
  access: BackendAccess,
  { teamId, emails, surface }: TeamInvites,
): Promise<Record<InviteOutcome, string[]>> {
  const dashboard = dashboardClient(accessForTeam(access, teamId));
  const invited = emails.slice(0, MOST_TEAM_INVITES);
  const outcomes: InviteOutcome[] = [];
  const queue = invited.entries();
  const work = async () => {
    for (const [index, email] of queue) {
      const invite = {
        teamId,
        email,
        role: TeamRole.MEMBER,
        billingTier: TeamMemberBillingTier.TIER_1000,
        onboarding: ONBOARDING,
        attributionSurface: surface,
      };
      outcomes[index] = await dashboard
        .sendTeamInvite(invite, shortTimeout)
        .then(() => 'sent', outcomeOfFailure);
    }
  };
  await Promise.all(Array.from({ length: INVITES_IN_FLIGHT }, work));
  const endedIn = (outcome: InviteOutcome) => invited.filter((_, index) => outcomes[index] === outcome);
  return { sent: endedIn('sent'), failed: endedIn('failed'), unsure: endedIn('unsure') };
}

/** Anyone who opens the link joins as a member. It is created when the team has none. */
export async function fetchTeamInviteLink(
  access: BackendAccess,
  { teamId, surface }: Omit<TeamInvites, 'emails'>,
): Promise<{ inviteLink: string }> {
  const request = {
    teamId,
    createIfMissing: true,
    role: TeamRole.MEMBER,
    billingTier: TeamMemberBillingTier.TIER_1000,
    attributionSurface: surface,
  };
  const { inviteLink } = await dashboardClient(accessForTeam(access, teamId)).getTeamInviteLink(
    request,
    shortTimeout,
  );
  return { inviteLink };
}
