import { AccountMethods } from '../../proto/duzaziru/v1/account_pb.js';
import {
  LocalToolControls_PermissionCeiling as Ceiling,
  TambAutoReviewRulesInEffect_Source as Source,
  TeamControlsMethods,
} from '../../proto/duzaziru/v1/team_controls_pb.js';
import { callingTeamOf } from '../backend/callingTeam.ts';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import { photoUrlOf } from '../invites/photos.ts';
import type { ComputerHabits } from '../user-computer/computer.ts';
import { Refused } from '../world/refused.ts';
import { membersOf, teamsOf } from '../world/teams.ts';

const CEILINGS = {
  none: Ceiling.UNSPECIFIED,
  never: Ceiling.NEVER,
  ask: Ceiling.ASK,
  always: Ceiling.ALWAYS,
};

const controlsOf = ({ combine, askFirst }: NonNullable<ComputerHabits['teamRules']>) => {
  const blockInstructions = [...askFirst];
  const source = combine === 'adds' ? Source.TEAM_ADDS : Source.TEAM_REPLACES;
  return { blockInstructions, rulesInEffect: { source, blockInstructions } };
};

export const accountMethods = ({ habits }: Pick<CloudParts, 'habits'>) => [
  backendMethods('DashboardService', AccountMethods, {
    getTeamMembers({ teamId }, context) {
      const account = callerOf(context);
      const team = teamsOf(account).all.find(({ id }) => id === teamId);
      if (!team) throw new Refused('forbidden', 'This isn’t your team.');
      return {
        userId: account.identity.userId,
        teamMembers: membersOf(account, team).map(({ userId, email, displayName: name }) => ({
          userId,
          email,
          name,
          profilePictureUrl: photoUrlOf(userId, context),
        })),
      };
    },
    getTeams: (_, context) => ({
      teams: teamsOf(callerOf(context)).all.map(
        ({ people: _people, groups: _groups, organization: _organization, ...team }) => ({
          hasBilling: true,
          isDirectMember: true,
          ...team,
        }),
      ),
    }),
  }),
  backendMethods('DashboardService', TeamControlsMethods, {
    getTeamAdminSettingsOrEmptyIfNotInTeam(_, context) {
      if (!callingTeamOf(context)) return {};
      const { sharing, computer } = habits;
      return {
        viewerCanInviteMembers: true,
        ...(sharing?.isDisabled && { viewerMayShareTeamBots: false }),
        localToolControls: { permissionCeiling: CEILINGS[computer?.permissionCeiling ?? 'none'] },
        ...(computer?.teamRules && { tambAutoReviewControls: controlsOf(computer.teamRules) }),
      };
    },
  }),
];
