import { useContext } from 'react';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import { type ThreadRef, threadMarksOf } from '../../../client/activity/threadMarks.ts';
import { useAgentTask } from '../../../client/activity/useAgentTask.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { ReferencePill } from '../../../platform/app-kit/chips/pills.tsx';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import { text } from './messages.ts';
import { pressHandler } from './LinkDestinationChip.tsx';

export interface TaskLinkProps {
  taskId: string;
  /** The Bot that the link names, else the chat's own. */
  owner: AgentRow | undefined;
  botLabel: string;
}

/** Opening the thread also turns to the Bot that owns it. */
export function TaskLinkOf({ taskId, owner, botLabel }: TaskLinkProps) {
  const shell = useContext(ShellActionsContext);
  if (!shell || !owner || owner.isGroup) return botLabel;
  return (
    <TaskLinkChip agentId={owner.id} taskId={taskId} fallbackLabel={botLabel} onOpen={shell.openThread} />
  );
}

interface TaskLinkChipProps extends ThreadRef {
  /** Text of the link until the thread's name is known. */
  fallbackLabel: string;
  onOpen(thread: ThreadRef): void;
}

const looks = {
  attention: { icon: 'exclamation-circle', name: text.needsYou },
  working: { icon: 'clock', name: text.working },
  done: { icon: 'check-circle', name: text.done },
  open: { icon: 'list-todo', name: text.taskOpen },
} as const satisfies Record<string, { icon: IconName; name: MessageId }>;

function TaskLinkChip({ agentId, taskId, fallbackLabel, onOpen }: TaskLinkChipProps) {
  const say = useTranslate();
  const task = useAgentTask({ agentId, taskId });
  const { isWorking, dot } = useStoreSelector(useClient().roster.snapshots, ({ agentsById }) =>
    task ? threadMarksOf(agentsById.get(agentId), task, []) : { isWorking: false, dot: null },
  );
  const doneOrOpen = task?.status === 'done' ? 'done' : isWorking ? 'working' : 'open';
  const { icon, name: state } = looks[dot === 'blocked' ? 'attention' : doneOrOpen];
  const name = task?.name || fallbackLabel;
  return (
    <ReferencePill
      iconName={icon}
      label={name}
      aria-label={task && say(text.taskWithState, { name, state: say(state) })}
      data-task-link={taskId}
      onClick={pressHandler(() => onOpen({ agentId, taskId }))}
    />
  );
}
