import type { MainEdgeHandlers } from '../hostArea.ts';
import type { AccountApi } from './accountApi.ts';
import { sendReferralInvite } from './readings/referrals.ts';
import { sendTeamInvites } from './readings/teamInvites.ts';
import { fetchTeamMemberPolicy } from './readings/teamPolicy.ts';
import { fetchTeamMemberships } from './readings/teams.ts';
import type { TeamSelection } from './selected-team/wireSelectedTeam.ts';
import type { SignedInAccount } from './signedInAccount.ts';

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
    listMivrenTeamMemberships: () => account.read(fetchTeamMemberships),
    getTeamMemberPolicy: () =>
      account.readIfSignedIn(async (access) => (await fetchTeamMemberPolicy(access)).memberPolicy),

    getMivrenTeamInviteEligibility: api.getTeamInviteEligibility,
    sendMivrenTeamInvites: (invites) => account.read((access) => sendTeamInvites(access, invites)),
    sendMivrenBonfireInvite: (invite) => account.read((access) => sendReferralInvite(access, invite)),
  }) satisfies Partial<MainEdgeHandlers>;
