import { ChatScreen } from '../chat/transcript/ChatScreen.tsx';
import { useInfoPaneLayout } from '../client/ui-state/useUiState.ts';
import { useClient } from '../client/useClient.tsx';
import { lazyComponent, lazyModule } from '../platform/lazyModule.tsx';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { useLauncherUpkeep } from './new-chats/useLauncherUpkeep.ts';
import { NoChat } from './NoChat.tsx';

const NewChatLauncher = lazyComponent(
  () => import('../chat/new-chat/NewChatLauncher.tsx'),
  'new-chat',
).component((module) => module.NewChatLauncher);
const HeaderThreads = lazyModule(() => import('../tasks/HeaderThreads.tsx')).component(
  (module) => module.HeaderThreads,
);
const InfoPane = lazyComponent(() => import('./right-pane/InfoPane.tsx'), 'info-pane').component(
  (module) => module.InfoPane,
);

/** Beside the sidebar: a new chat, or the open conversation with its info pane. Null: none is open. */
export function ChatArea({ agentId }: { agentId: string | null }) {
  const isLauncherOpen = useStoreSelector(useClient().launcher.snapshots, ({ phase }) => phase !== 'closed');
  const isPaneOpen = useInfoPaneLayout().isOpen;
  useLauncherUpkeep(agentId);
  if (isLauncherOpen) return <NewChatLauncher />;
  if (agentId === null) return <NoChat />;
  return (
    <div className="tamb-shell__chat-row">
      <ChatScreen currentAgentId={agentId} Threads={HeaderThreads} />
      {isPaneOpen && <InfoPane agentId={agentId} />}
    </div>
  );
}
