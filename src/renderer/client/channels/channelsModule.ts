import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createGroupChatLogStore } from './groupChatLog.ts';
import { createMessagingPromptStore } from './messagingPrompt.ts';

const createChannelStores = (deps: ModuleDeps) => ({
  orvoBotMessagingGroupChatLog: createGroupChatLogStore(deps),
  orvoBotMessagingPrompt: createMessagingPromptStore(deps),
});

/** How the user reaches their Bots from a phone. */
export function createChannelsModule(deps: ModuleDeps): ClientModule<ReturnType<typeof createChannelStores>> {
  const members = createChannelStores(deps);
  return { members, ports: {}, lifecycle: combineLifecycles(...Object.values(members)) };
}
