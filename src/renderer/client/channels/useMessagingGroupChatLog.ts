import { useKeyedStoreRead } from '../reads/useStoreRead.ts';
import { useClient } from '../useClient.tsx';
import { text } from './messages.ts';

const definition = { name: 'messaging-group-chat-log', copy: text.groupChatLog };

export const useMessagingGroupChatLog = (agentId: string | null) =>
  useKeyedStoreRead(definition, agentId, useClient().orvoBotMessagingGroupChatLog).emptyAs({
    kind: 'unavailable',
  });
