import type { Texts } from '../../../foundation/messages/texts.ts';
import { canArchive } from '../../client/activity/threadArchive.ts';
import { KitContextMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { formatRelativeTime } from '../../platform/messages/relativeTime.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text as threadText } from '../messages.ts';
import { TaskPinMenu } from '../TaskPinMenu.tsx';
import { TaskStatusGlyph } from '../ThreadRow.tsx';
import { useIsThreadOpen, useAgentTaskActions } from '../useThreadRow.ts';
import type { BoardRow } from './boardRows.ts';
import { text } from './messages.ts';
import {
  FilesPill,
  type RowPlace,
  type StatusLine,
  TaskBoardRowAction,
  TaskBoardRowButton,
  TaskBoardRowFrame,
} from './rowPieces.tsx';

function statusLineOf({ say }: Texts, { task, group }: BoardRow): StatusLine | null {
  if (group === 'attention') return { text: say(threadText.needsApproval), tone: 'warn' };
  if (task.tracked) return { text: `${task.tracked.key} ${task.tracked.statusLabel}` };
  const words = [
    // Among the new replies, no heading says that a task is finished.
    task.status === 'done' && group === 'unread' && say(threadText.finished),
    task.unreadPreview || (task.automationId ? say(text.fromRoutine) : task.description),
  ];
  const line = words.filter(Boolean).join(' · ');
  return line ? { text: line } : null;
}

interface RowActionProps {
  name: string;
  isTabStop: boolean;
  onClick(): void;
}

function TaskBoardFinishButton({ name, ...button }: RowActionProps) {
  const { say } = useTexts();
  return (
    <TaskBoardRowAction
      {...button}
      // A user who clears the board keeps pressing while the next task comes under the pointer, and takes these buttons
      // for one. With `data-step`, a press too many would archive the last task.
      data-toggles="finish"
      icon="check"
      title={say(threadText.markFinished)}
      aria-label={say(text.finishNamed, { name })}
      data-task-board-finish=""
    />
  );
}

function TaskBoardArchiveButton({ name, ...button }: RowActionProps) {
  const { say } = useTexts();
  return (
    <TaskBoardRowAction
      {...button}
      data-toggles="archive"
      icon="archive"
      title={say(text.archive)}
      aria-label={say(text.archiveNamed, { name })}
    />
  );
}

export function TaskBoardRow({ row, density, isFirstInSection, isTabStop }: RowPlace & { row: BoardRow }) {
  const texts = useTexts();
  const { say } = texts;
  const nowMs = useNowMs();
  const { agentId, task, group, atMs } = row;
  const thread = { agentId, taskId: task.id };
  const { open, markDone, archive } = useAgentTaskActions(thread);
  const isOpen = useIsThreadOpen(thread);
  const name = task.name || say(threadText.thread);
  const status = statusLineOf(texts, row);
  const files = task.fileCount ? say(text.files, { count: task.fileCount }) : null;
  return (
    <KitContextMenu.Root>
      <KitContextMenu.Trigger>
        <TaskBoardRowFrame isFirst={isFirstInSection}>
          <TaskBoardRowButton
            {...{ agentId, group, density, name, status, isTabStop }}
            aria-current={isOpen ? 'page' : undefined}
            onClick={open}
          >
            {density === 'regular' && files && <FilesPill>{files}</FilesPill>}
            {task.pinnedAtMs !== undefined && <Icon name="pin" size="xs" />}
            {group === 'working' ? (
              <TaskStatusGlyph state="working" />
            ) : (
              atMs > 0 && formatRelativeTime(texts, atMs, { nowMs })
            )}
          </TaskBoardRowButton>
          {task.status === 'done' ? (
            // With a new reply it keeps its place when it is finished, and a second press would archive it unread.
            group === 'done' &&
            canArchive(task) && <TaskBoardArchiveButton {...{ name, isTabStop }} onClick={archive} />
          ) : (
            <TaskBoardFinishButton {...{ name, isTabStop }} onClick={markDone} />
          )}
        </TaskBoardRowFrame>
      </KitContextMenu.Trigger>
      <KitContextMenu.Content aria-label={say(threadText.actions)}>
        <TaskPinMenu agentId={agentId} task={task} />
      </KitContextMenu.Content>
    </KitContextMenu.Root>
  );
}
