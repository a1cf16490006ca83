import { useState } from 'react';
import { Button } from '../platform/ui-kit/buttons/Button.tsx';
import { KitPopover } from '../platform/app-kit/floating/KitPopover.tsx';
import { KitShimmerText } from '../platform/app-kit/status/activity.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { TasksPeekTail } from './TasksPeekTail.tsx';
import { TaskStatusGlyph, ThreadRow } from './ThreadRow.tsx';
import { attentionStateOf, type MarkedThread, useListedTasks, useMarkedThreads } from './useThreads.ts';

/** All threads of a Bot, and those that the peek counts. */
function useTasksPeek(agentId: string) {
  const threads = useMarkedThreads(agentId, useListedTasks(agentId, 'tasks'));
  const fromRoutines = useMarkedThreads(agentId, useListedTasks(agentId, 'automationTasks'));
  const current = [
    ...threads.filter(({ task, dot }) => task.status !== 'done' || dot !== null),
    ...fromRoutines.filter(({ isWorking, dot }) => isWorking || dot !== null),
  ];
  return { threads: [...threads, ...fromRoutines], current };
}

/** Counts a Bot's threads that are open or have news, and lists them on a press. */
export function TasksPeek({ agentId }: { agentId: string }) {
  const { threads, current } = useTasksPeek(agentId);
  return (
    <TasksPeekTail count={current.length}>
      {(shownCount) => <PeekButton {...{ agentId, threads, current, shownCount }} />}
    </TasksPeekTail>
  );
}

function PeekButton({
  agentId,
  threads,
  current,
  shownCount,
}: Omit<PeekRowsProps, 'close'> & { shownCount: number }) {
  const say = useTranslate();
  const states = current.map(attentionStateOf);
  const waiting = states.filter((state) => state === 'attention').length;
  const state = (['attention', 'working'] as const).find((urgent) => states.includes(urgent));
  const count = say(text.count, { count: shownCount });
  return (
    <KitPopover.Root>
      <KitPopover.Trigger
        render={
          <Button
            variant="ghost"
            size="sm"
            aria-label={waiting > 0 ? say(text.needYou, { count: waiting }) : count}
          >
            <span className="tamb-tasks-peek__count">
              {state && <TaskStatusGlyph state={state} />}
              {state === 'working' ? <KitShimmerText>{count}</KitShimmerText> : count}
            </span>
          </Button>
        }
      />
      <KitPopover.Popup placement="bottom-end" aria-label={say(text.threads)} surfaceStyle={{ padding: 0 }}>
        {(close) => <PeekRows {...{ agentId, threads, current, close }} />}
      </KitPopover.Popup>
    </KitPopover.Root>
  );
}

interface PeekRowsProps {
  agentId: string;
  threads: MarkedThread[];
  current: MarkedThread[];
  close(): void;
}

/** Rows keep their places while the peek is open, also one that is finished meanwhile. New ones follow. */
function PeekRows({ agentId, threads, current, close }: PeekRowsProps) {
  const currentIds = current.map(({ task }) => task.id);
  const [order, setOrder] = useState(currentIds);
  if (currentIds.some((id) => !order.includes(id))) setOrder([...new Set([...order, ...currentIds])]);
  return (
    <ul className="tamb-thread-list tamb-tasks-peek">
      {order
        .flatMap((id) => threads.find(({ task }) => task.id === id) ?? [])
        .map((thread) => (
          <ThreadRow key={thread.task.id} agentId={agentId} thread={thread} onOpened={close} />
        ))}
    </ul>
  );
}
