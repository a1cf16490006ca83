import type { MainEdgeHandlers } from '../../hostArea.ts';
import type { ServerRosters } from '../server-bots/serverRosters.ts';
import type { OrvoBot } from './orvoBot.ts';
import { withSharingRefusal } from './sharingRefusal.ts';

export interface AgentAccessHandlerDeps extends Pick<OrvoBot, 'team' | 'teamLinkPreview'> {
  rosters: Pick<ServerRosters, 'outdatedBy'>;
}

export function agentAccessHandlers({ team, teamLinkPreview, rosters }: AgentAccessHandlerDeps) {
  const { outdatedBy } = rosters;
  const sharedBy = <Answer>(change: Promise<Answer>) => outdatedBy(withSharingRefusal(change));
  return {
    setOrvoBotAgentVisibility: ({ agentId, teamId }) => sharedBy(team.setVisibility(agentId, { teamId })),
    cloneOrvoBotAgentToTeam: ({ agentId, ...options }) => sharedBy(team.cloneToTeam(agentId, options)),
    shareOrvoBotAgentInPlace: ({ agentId, teamId }) => sharedBy(team.shareInPlace(agentId, teamId)),
    readOrvoBotAgentInPlaceShare: ({ agentId }) => team.readInPlaceShare(agentId),
    awaitOrvoBotAgentInPlaceShare: ({ agentId }) => outdatedBy(team.awaitInPlaceShare(agentId)),
    publishOrvoBotAgent: ({ agentId }) => sharedBy(team.publish(agentId)),
    unpublishOrvoBotAgent: ({ agentId }) => outdatedBy(team.unpublish(agentId)),
    hasOrvoBotAgentPastMeetings: ({ agentId }) => team.hasPastMeetings(agentId),

    getOrvoBotAgentAccess: ({ serverId, search }) => team.getAccess(serverId, search),
    updateOrvoBotAgentAccess: ({ serverId, ...update }) => outdatedBy(team.updateAccess(serverId, update)),
    removeOrvoBotAgentAccessPerson: ({ serverId, userId }) => outdatedBy(team.removePerson(serverId, userId)),
    updateOrvoBotAgentSlackSharing: ({ serverId, change }) => team.updateSlackSharing(serverId, change),
    getOrvoBotAgentLinkAccess: ({ agentId }) => team.getLinkAccess(agentId),
    listOrvoBotAgentManagers: ({ serverId }) => team.listManagers(serverId),
    addOrvoBotAgentManager: ({ serverId, userId }) => team.addManager(serverId, userId),
    removeOrvoBotAgentManager: ({ serverId, userId }) => team.removeManager(serverId, userId),

    listOrvoBotAgentInvites: ({ serverId }) => team.listInvites(serverId),
    createOrvoBotAgentInvite: ({ serverId, email, ...options }) =>
      team.createInvite(serverId, email, options),
    revokeOrvoBotAgentInvite: ({ serverId, email }) => team.revokeInvite(serverId, email),
    previewOrvoBotAgentInvite: team.previewInvite,
    acceptOrvoBotAgentInvite: team.acceptInvite,

    getOrvoBotTeamLinkPreview: teamLinkPreview.get,
    setOrvoBotTeamLinkPreview: ({ teamId, isEnabled }) => teamLinkPreview.set(teamId, isEnabled),
  } satisfies Partial<MainEdgeHandlers>;
}
