import { EdgeCallFailure } from '../../foundation/edge/edgeCallFailure.ts';
import { TEAM_PICK_REFUSED } from '../../foundation/model/accounts/teamPickRefusal.ts';
import type { PhotoReference } from '../bot-services/clients/agentFacts.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import type { AccountApi } from './accountApi.ts';
import { fetchTeamGroups } from './account-data/teamGroups.ts';
import { fetchTeamInviteLink, sendTeamInvites } from './account-data/teamInvites.ts';
import { fetchTeamMembers } from './account-data/teamMembers.ts';
import { fetchTeamMemberPolicy } from './account-data/teamPolicy.ts';
import { fetchTeamMemberships } from './account-data/teams.ts';
import { TeamPickRefusedError, type TeamSelection } from './selected-team/wireSelectedTeam.ts';
import type { SignedInAccount } from './signedInAccount.ts';

export interface TeamHandlerDeps {
  account: SignedInAccount;
  api: Pick<AccountApi, 'getTeamInviteEligibility'>;
  teamSelection: Pick<TeamSelection, 'getSelectedTeam' | 'selectTeam' | 'acknowledgeFallback'>;
  photoOf: PhotoReference;
}

function refuseWithReason(error: unknown): never {
  if (!(error instanceof TeamPickRefusedError)) throw error;
  throw new EdgeCallFailure({ code: TEAM_PICK_REFUSED, detail: error.reason });
}

export const teamHandlers = ({ account, api, teamSelection, photoOf }: TeamHandlerDeps) =>
  ({
    getMivrenSelectedTeam: teamSelection.getSelectedTeam,
    selectMivrenTeam: ({ teamId }) => teamSelection.selectTeam(teamId).catch(refuseWithReason),
    ackMivrenTeamFallback: async ({ notice }) => teamSelection.acknowledgeFallback(notice),
    listMivrenTeamMemberships: () => account.read(fetchTeamMemberships),
    listMivrenTeamMembers: ({ teamId }) =>
      account.read((access) => fetchTeamMembers(access, teamId, photoOf)),
    listMivrenTeamGroups: ({ teamId }) => account.read((access) => fetchTeamGroups(access, teamId)),
    getTeamMemberPolicy: () =>
      account.readIfSignedIn(async (access) => (await fetchTeamMemberPolicy(access)).memberPolicy),

    getMivrenTeamInviteEligibility: api.getTeamInviteEligibility,
    getMivrenTeamInviteLink: (target) => account.read((access) => fetchTeamInviteLink(access, target)),
    sendMivrenTeamInvites: (invites) => account.read((access) => sendTeamInvites(access, invites)),
  }) satisfies Partial<MainEdgeHandlers>;
