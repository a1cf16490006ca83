import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import type { UiStateMembers } from '../ui-state/uiStateModule.ts';
import { createMeetingsBySlot } from './botMeetings.ts';
import { createGroupChatLogStore } from './groupChatLog.ts';
import { createMessagingPromptStore } from './messagingPrompt.ts';
import { createTextingLineStore } from './textingLine.ts';

type ChannelDeps = ModuleDeps & Pick<UiStateMembers, 'uiState'>;

const createChannelStores = (deps: ChannelDeps) => ({
  textingLine: createTextingLineStore(deps),
  orvoBotMessagingGroupChatLog: createGroupChatLogStore(deps),
  orvoBotMessagingPrompt: createMessagingPromptStore(deps),
  botMeetings: createMeetingsBySlot(deps),
});

/** How Bots are reached and met outside of the app: from a phone, and in meetings. */
export function createChannelsModule(
  deps: ChannelDeps,
): ClientModule<ReturnType<typeof createChannelStores>, Pick<RootPorts, 'sourceEvents'>> {
  const members = createChannelStores(deps);
  return {
    members,
    ports: {
      sourceEvents: {
        'agent-meetings-changed': ({ agentId }) => members.botMeetings.noteMeetingsChanged(agentId),
      },
    },
    lifecycle: combineLifecycles(...Object.values(members)),
  };
}
