import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { agentId, flag, nonBlankText, number, text } from '../../../foundation/validate/namedValidators.ts';
import { oneOf } from '../../../foundation/validate/payload.ts';
import { rpcArray, rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../../foundation/validate/rpcVariants.ts';
import type {
  AccessCandidates,
  AccessInvite,
  AccessUpdate,
  AgentAccess,
  InviteCapUsage,
  InviteCreation,
  InvitePreview,
  SharingRefusal,
  SlackSharing,
} from '../botAccess.ts';

const serverId = nonBlankText;

const accessEntry = rpcObject({
  principal: rpcVariants('kind', {
    team: {},
    user: { userId: number },
    group: { groupId: nonBlankText },
    other_team: { teamId: number },
    organization: {},
  }),
  role: oneOf('Team Bot access role', ['user', 'manager']),
});

const slackChange = rpcVariants('kind', {
  'add-channel': { channelId: nonBlankText },
  'remove-channel': { channelId: nonBlankText },
  'share-workspace': {},
  'unshare-workspace': {},
});

export const botAccessMethods = {
  getOrvoBotAgentAccess: rpcMethod<AgentAccess & { candidates?: AccessCandidates }>().args({
    serverId,
    search: rpcOptional(rpcObject({ query: text, peopleCursor: text, showsBotTeamFirst: flag })),
  }),
  updateOrvoBotAgentAccess: rpcMethod<AccessUpdate>().args({
    serverId,
    expectedStateToken: text,
    entries: rpcArray(accessEntry),
  }),
  removeOrvoBotAgentAccessPerson: rpcMethod().args({ serverId, userId: number }),
  updateOrvoBotAgentSlackSharing: rpcMethod<
    { kind: 'updated'; slackSharing: SlackSharing } | SharingRefusal
  >().args({ serverId, change: slackChange }),
  getOrvoBotAgentLinkAccess: rpcMethod<'allowed' | 'no_access' | 'not_found' | 'unknown'>().args({ agentId }),
  /** Their user ids. */
  listOrvoBotAgentManagers: rpcMethod<number[]>().args({ serverId }),
  addOrvoBotAgentManager: rpcMethod().args({ serverId, userId: number }),
  removeOrvoBotAgentManager: rpcMethod().args({ serverId, userId: number }),

  // People in a group chat
  addOrvoBotRoomPeople: rpcMethod().args({ agentId, userIds: rpcArray(number) }),
  removeOrvoBotRoomPeople: rpcMethod().args({ agentId, userIds: rpcArray(number) }),

  // Invites
  listOrvoBotAgentInvites: rpcMethod<{ invites: AccessInvite[]; capUsage: InviteCapUsage | null }>().args({
    serverId,
  }),
  createOrvoBotAgentInvite: rpcMethod<InviteCreation>().args({
    serverId,
    email: nonBlankText,
    sendEmail: flag,
    language: text,
  }),
  previewOrvoBotAgentInvite: rpcMethod<InvitePreview>().args({ code: nonBlankText, agentId }),
  acceptOrvoBotAgentInvite: rpcMethod<
    | { kind: 'granted'; agentId: string; already: boolean; viewerIsOwner?: false }
    | { kind: 'invalid' | 'ended' | 'retry' }
  >().args({ code: nonBlankText, agentId }),
  revokeOrvoBotAgentInvite: rpcMethod<{ revokedCount: number; capUsage: InviteCapUsage | null }>().args({
    serverId,
    email: nonBlankText,
  }),
};
