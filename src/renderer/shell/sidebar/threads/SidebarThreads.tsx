import { useLayoutEffect, useMemo } from 'react';
import { taskOfSession } from '../../../../foundation/model/bots/sessionIds.ts';
import type { RowsUnderBot } from '../../../client/activity/shownThreadIds.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { useSidebarThreadRows } from '../../../tasks/board-rows/useSidebarThreadRows.ts';
import { PromptRunText } from '../../../tasks/PromptRunText.tsx';
import { TaskStatusGlyph, ThreadRow } from '../../../tasks/ThreadRow.tsx';
import { useMarkedThreads } from '../../../tasks/useThreads.ts';
import { text } from './messages.ts';
import { PinnedThreadSections } from './PinnedThreadSections.tsx';
import { rowsUnderBots } from './rowsUnderBots.ts';
import './sidebarThreads.css';

/** Draws the pinned threads, and tells the list which threads stand under its Bots. */
export function SidebarThreads() {
  const { agentTasks, selection } = useClient();
  const { rows, pending } = useSidebarThreadRows();
  const open = useStoreSelector(selection.snapshots, ({ currentAgentId: agentId, currentSessionId }) => {
    const taskId = taskOfSession(currentSessionId);
    return agentId !== null && taskId !== null ? { agentId, taskId } : null;
  });
  useLayoutEffect(
    () => agentTasks.noteSidebarThreadRows(rowsUnderBots(rows, pending, open)),
    [agentTasks, rows, pending, open],
  );
  useLayoutEffect(() => () => agentTasks.noteSidebarThreadRows(new Map()), [agentTasks]);
  return <PinnedThreadSections />;
}

export function ThreadsUnderBot({ agentId, pendingNonces, taskIds }: RowsUnderBot & { agentId: string }) {
  const say = useTranslate();
  const { agentTasks, taskSubmissions } = useClient();
  const requests = useStore(taskSubmissions.snapshots).filter(({ nonce }) => pendingNonces.includes(nonce));
  const all = useStoreSelector(agentTasks.tasksByAgent, (byAgent) => byAgent.get(agentId));
  const tasks = useMemo(
    () => taskIds.flatMap((taskId) => all?.find(({ id }) => id === taskId) ?? []),
    [all, taskIds],
  );
  const threads = useMarkedThreads(agentId, tasks);
  return (
    <ul className="tamb-thread-list tamb-threads-under-bot">
      {requests.map((request) => (
        <li key={request.nonce} className="tamb-thread-row" data-pending-phase="working">
          <span className="tamb-thread-row__face">
            <TaskStatusGlyph state="working" />
            <KitText level="body2" color="tertiary" truncate>
              <bdi>{request.prompt ? <PromptRunText {...request} /> : say(text.starting)}</bdi>
            </KitText>
          </span>
        </li>
      ))}
      {threads.map((thread) => (
        <ThreadRow key={thread.task.id} agentId={agentId} thread={thread} form="nested" />
      ))}
    </ul>
  );
}
