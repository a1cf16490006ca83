import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { createMessagingPromptStore } from './messagingPrompt.ts';

const createChannelStores = (deps: ModuleDeps) => ({
  orvoBotMessagingGroupChatLog: createKeyedResource({
    name: 'messaging-group-chat-log',
    lifetime: 'revalidate',
    unavailableCodes: [failureCodes.unavailable],
    clock: deps.clock,
    read: (agentId) => deps.desktop.getOrvoBotMessagingGroupChatLog({ agentId }),
  }),
  orvoBotMessagingPrompt: createMessagingPromptStore(deps),
});

/** How the user reaches their Bots from a phone. */
export function createChannelsModule(deps: ModuleDeps): ClientModule<ReturnType<typeof createChannelStores>> {
  const members = createChannelStores(deps);
  return { members, ports: {}, lifecycle: combineLifecycles(...Object.values(members)) };
}
