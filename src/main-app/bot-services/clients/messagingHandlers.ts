import type { MainEdgeHandlers } from '../../hostArea.ts';
import type { OrvoBot } from './orvoBot.ts';

export const messagingHandlers = ({ messaging }: Pick<OrvoBot, 'messaging'>) =>
  ({
    getOrvoBotMessagingLinkStatus: messaging.getLinkStatus,
    issueOrvoBotMessagingLinkCode: messaging.issueLinkCode,
    listOrvoBotMessagingLinkedPhones: messaging.listLinkedPhones,
    unlinkOrvoBotMessagingPhone: ({ handleId }) => messaging.unlinkPhone(handleId),
    sendOrvoBotMessagingPhoneCode: ({ address }) => messaging.sendPhoneCode(address),
    confirmOrvoBotMessagingPhoneCode: messaging.confirmPhoneCode,
    getOrvoBotMessagingPrompt: ({ t }) => messaging.getPrompt(t),
    markOrvoBotMessagingPromptSeen: messaging.markPromptSeen,
    getOrvoBotMessagingGroupChatLog: ({ agentId }) => messaging.getGroupChatLog(agentId),
    leaveOrvoBotMessagingGroup: ({ agentId }) => messaging.leaveGroup(agentId),
  }) satisfies Partial<MainEdgeHandlers>;
