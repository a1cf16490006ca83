import { AccountMethods, PrivacyMode } from '../../proto/duzaziru/v1/account_pb.js';
import { TeamControlsMethods } from '../../proto/duzaziru/v1/team_controls_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { teamsOf } from '../world/teams.ts';

const firstPrivacy = () => ({ mode: PrivacyMode.NO_TRAINING });

export const accountMethods = [
  backendMethods('DashboardService', AccountMethods, {
    getUserPrivacyMode: (_, context) => ({
      privacyMode: callerOf(context).keep('privacy', firstPrivacy).mode,
    }),
    setUserPrivacyMode({ privacyMode }, context) {
      callerOf(context).keep('privacy', firstPrivacy).mode = privacyMode;
      return {};
    },
    shouldShowOrvoBotTrainingOptInPopup: () => ({ promptSeen: true }),
    getTeams: (_, context) => ({
      teams: teamsOf(callerOf(context)).all.map((team) => ({
        hasBilling: true,
        isDirectMember: true,
        ...team,
      })),
    }),
  }),
  backendMethods('DashboardService', TeamControlsMethods, {
    getTeamAdminSettingsOrEmptyIfNotInTeam: () => ({}),
  }),
];
