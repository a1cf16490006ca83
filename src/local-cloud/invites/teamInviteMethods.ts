import { randomBytes } from 'node:crypto';
import type { HandlerContext } from '@connectrpc/connect';
import { isEmailAddress } from '../../foundation/validate/emailAddress.ts';
import { AccountMethods } from '../../proto/duzaziru/v1/account_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { Refused } from '../world/refused.ts';
import { membersOf, teamsOf } from '../world/teams.ts';

function requireTeam(teamId: number, context: HandlerContext) {
  const team = teamsOf(callerOf(context)).all.find(({ id }) => id === teamId);
  if (!team) throw new Refused('forbidden', 'This isn’t your team.');
  return team;
}

/** No mail leaves this cloud, and nobody joins a team by its link. */
export const teamInviteMethods = backendMethods('DashboardService', AccountMethods, {
  getTeamGroups: ({ teamId }, context) => ({
    groups: (requireTeam(teamId, context).groups ?? []).map(({ id, name, userIds }) => ({
      id: BigInt(id),
      name,
      teamId,
      memberCount: userIds.length,
    })),
  }),
  getTeamInviteLink({ teamId }, context) {
    requireTeam(teamId, context);
    const { code } = callerOf(context).keep(`team-invite-link/${teamId}`, () => ({
      code: randomBytes(12).toString('base64url'),
    }));
    return { inviteLink: `https://invites.example/team/${code}` };
  },
  sendTeamInvite({ teamId, email }, context) {
    const members = membersOf(callerOf(context), requireTeam(teamId, context));
    if (!isEmailAddress(email) || members.some((member) => member.email === email))
      throw new Refused('forbidden', `${email} can’t be invited.`);
    return {};
  },
});
