import { useContext } from 'react';
import type { ThreadRef } from '../../../client/activity/threadMarks.ts';
import { useAgentTask } from '../../../client/activity/useAgentTask.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { ReferencePill } from '../../../platform/app-kit/chips/pills.tsx';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { pressing } from './LinkDestinationChip.tsx';

export interface TaskLinkProps {
  taskId: string;
  /** The link's own, else that of the chat. */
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

function TaskLinkChip({ agentId, taskId, fallbackLabel, onOpen }: TaskLinkChipProps) {
  const task = useAgentTask({ agentId, taskId });
  return (
    <ReferencePill
      iconName={task?.status === 'done' ? 'check-circle' : 'list-todo'}
      label={task?.name || fallbackLabel}
      data-task-link={taskId}
      onClick={pressing(() => onOpen({ agentId, taskId }))}
    />
  );
}
