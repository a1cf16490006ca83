import { useContext } from 'react';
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
// LATER(tasks): `TaskLinkChip`, with the task's own name and state; plain labels inside a thread's view.
export function TaskLinkOf({ taskId, owner, botLabel }: TaskLinkProps) {
  const shell = useContext(ShellActionsContext);
  if (!shell || !owner || owner.isGroup) return botLabel;
  return (
    <ReferencePill
      iconName="list-todo"
      label={botLabel}
      data-task-link={taskId}
      onClick={pressing(() => shell.openThread({ agentId: owner.id, taskId }))}
    />
  );
}
