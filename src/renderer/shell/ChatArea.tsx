import { useEffect, useState } from 'react';
import { LazyHeaderShare } from '../bots/sharing/lazyShare.tsx';
import { ChatScreen } from '../chat/transcript/ChatScreen.tsx';
import { useInfoPaneLayout } from '../client/ui-state/useUiState.ts';
import { useClient } from '../client/useClient.tsx';
import { lazyModule } from '../platform/lazyModule.tsx';
import { EntrypointErrorView } from '../platform/navigation/views/EntrypointErrorView.tsx';
import { useStore, useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { scheduleTask } from '../platform/timing/scheduleTask.ts';
import { useSteadyDeadline } from '../platform/timing/useDeadlineRerender.ts';
import { useIsPaneOverChat, useLeadingColumn } from './layout/chatColumns.ts';
import { NewChat, newChatCode } from './new-chats/NewChat.tsx';
import { useLauncherUpkeep } from './new-chats/useLauncherUpkeep.ts';
import { NoChat } from './NoChat.tsx';
import { ManagePaneFrame } from './info-pane/ManagePaneFrame.tsx';

const HeaderThreads = lazyModule(() => import('../tasks/HeaderThreads.tsx')).component(
  (module) => module.HeaderThreads,
);
// When the code of a column beside the conversation is late or lost, the conversation must stay.
const InfoPane = lazyModule(() => import('./info-pane/InfoPane.tsx')).component(
  (module) => module.InfoPane,
  LateColumn,
);
const MainChatBeside = lazyModule(() => import('./layout/MainChatBeside.tsx')).component(
  (module) => module.MainChatBeside,
  LateColumn,
);
const TasksView = lazyModule(() => import('../tasks/board/TasksView.tsx')).component(
  (module) => module.TasksView,
  LateColumn,
);

const PATIENCE_MS = 10_000;

/** Code that never arrives may have been removed by an update. A new document then loads the new version's. */
function LateColumn() {
  const { clock } = useClient();
  const [lostAtMs] = useState(() => clock.monotonicNow() + PATIENCE_MS);
  if (useSteadyDeadline(lostAtMs, clock)) return <div />;
  return <EntrypointErrorView failed="view" error={null} retry={() => location.reload()} />;
}

/** Beside the sidebar: a new chat, the task board, a Bot's manage screen, or the open conversation with its info pane. Null: none is open. */
export function ChatArea({ agentId }: { agentId: string | null }) {
  const isLauncherOpen = useStoreSelector(useClient().launcher.snapshots, ({ phase }) => phase !== 'closed');
  const isPaneOpen = useInfoPaneLayout().isOpen;
  const isPaneOverChat = useIsPaneOverChat();
  const isBoardOpen = useStoreSelector(useClient().tasksView.snapshots, (phase) => phase === 'board');
  const leading = useLeadingColumn();
  const managed = useStore(useClient().manageStage.snapshots);
  useLauncherUpkeep(agentId);
  useEffect(() => scheduleTask('warm-up', () => void newChatCode.preload()), []);
  if (isLauncherOpen) return <NewChat />;
  if (managed) return <ManagePaneFrame opened={managed} />;
  // Both places of the board are the same one in the tree, so it keeps its filter, its scrolling and the focus.
  if (isBoardOpen)
    return (
      <div className="tamb-shell__chat-row">
        <TasksView density="regular" />
      </div>
    );
  if (agentId === null) return <NoChat />;
  return (
    <div className="tamb-shell__chat-row" data-leading={leading?.kind}>
      {leading?.kind === 'board' && <TasksView density="compact" />}
      {leading?.kind === 'main-chat' && (
        <MainChatBeside room={leading.room} currentAgentId={agentId} Threads={HeaderThreads} />
      )}
      <ChatScreen currentAgentId={agentId} Threads={HeaderThreads} Share={LazyHeaderShare} />
      {isPaneOpen && <InfoPane agentId={agentId} isOverChat={isPaneOverChat} />}
    </div>
  );
}
