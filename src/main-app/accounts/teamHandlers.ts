import type { MainEdgeHandlers } from '../hostArea.ts';
import type { AccountApi } from './accountApi.ts';
import type { TeamSelection } from './selected-team/wireSelectedTeam.ts';
import type { SignedInAccount } from './signedInAccount.ts';

const teams = () => import('./readings/teams.ts');
const teamPolicy = () => import('./readings/teamPolicy.ts');
const teamInvites = () => import('./readings/teamInvites.ts');
const referrals = () => import('./readings/referrals.ts');

export interface TeamHandlerDeps {
  account: SignedInAccount;
  api: Pick<AccountApi, 'getTeamInviteEligibility'>;
  teamSelection: Pick<TeamSelection, 'getSelectedTeam' | 'selectTeam' | 'acknowledgeFallback'>;
}

export const teamHandlers = ({ account, api, teamSelection }: TeamHandlerDeps) =>
  ({
    getMivrenSelectedTeam: teamSelection.getSelectedTeam,
    selectMivrenTeam: ({ teamId }) => teamSelection.selectTeam(teamId),
    ackMivrenTeamFallback: async ({ notice }) => teamSelection.acknowledgeFallback(notice),
    listMivrenTeamMemberships: () =>
      account.read(async (access) => (await teams()).fetchTeamMemberships(access)),
    getTeamMemberPolicy: () =>
      account.readIfSignedIn(async (access) => {
        const { memberPolicy } = await (await teamPolicy()).fetchTeamMemberPolicy(access);
        return memberPolicy;
      }),

    getMivrenTeamInviteEligibility: api.getTeamInviteEligibility,
    sendMivrenTeamInvites: (invites) =>
      account.read(async (access) => (await teamInvites()).sendTeamInvites(access, invites)),
    sendMivrenBonfireInvite: (invite) =>
      account.read(async (access) => (await referrals()).sendReferralInvite(access, invite)),
  }) satisfies Partial<MainEdgeHandlers>;
