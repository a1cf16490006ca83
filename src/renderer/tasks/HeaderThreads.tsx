import { useEffect } from 'react';
import { focusComposer } from '../chat/composer/intake/fillComposer.ts';
import type { HeaderThreadsProps } from '../chat/transcript/header/ChatHeader.tsx';
import type { ThreadRef } from '../client/activity/threadMarks.ts';
import { useAgentTask } from '../client/activity/useAgentTask.ts';
import { whileSeen } from '../client/presence/whileSeen.ts';
import { useClient } from '../client/useClient.tsx';
import { IconButton } from '../platform/ui-kit/buttons/IconButton.tsx';
import { reportOutcome } from '../platform/errorReports.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { Tooltip } from '../platform/ui-kit/floating/Tooltip.tsx';
import { text } from './messages.ts';
import { TasksPeek } from './TasksPeek.tsx';

/** In a chat's header: the open thread's name and the way out of it, and the peek at all threads. */
export const HeaderThreads = ({ agentId, taskId }: HeaderThreadsProps) => {
  const isPeekOn = useStore(useClient().uiState.isTasksPeekOn);
  return (
    <>
      {taskId !== null && <ThreadHeading agentId={agentId} taskId={taskId} />}
      {isPeekOn && <TasksPeek agentId={agentId} />}
    </>
  );
};

function ThreadHeading(thread: ThreadRef) {
  const say = useTranslate();
  const client = useClient();
  const task = useAgentTask(thread);
  useReadWhileSeen(thread, task?.unreadEntryId);
  const close = () => {
    client.agentTasks.closeThread(thread.agentId);
    requestAnimationFrame(() => focusComposer(client, thread.agentId));
  };
  return (
    <div className="tamb-thread-heading">
      <h2>
        <bdi>{task?.name || say(text.thread)}</bdi>
      </h2>
      <Tooltip content={say(text.closeThread)}>
        <IconButton
          icon="x"
          rounded
          size="sm"
          variant="ghost"
          aria-label={say(text.closeThread)}
          onClick={close}
        />
      </Tooltip>
    </div>
  );
}

/** What comes while the window is in the background, or something lies over it, stays unread until the user is back. */
function useReadWhileSeen({ agentId, taskId }: ThreadRef, entryId: string | undefined): void {
  const client = useClient();
  useEffect(() => {
    if (!entryId) return undefined;
    return whileSeen(client, () =>
      reportOutcome('agent_tasks', client.agentTasks.markRead({ agentId, taskId, entryId })),
    );
  }, [client, agentId, taskId, entryId]);
}
