import { type ReactNode, useState } from 'react';
import { KitContextMenu } from '../platform/app-kit/floating/KitMenu.tsx';
import { InfoPaneMenuButton } from '../platform/app-kit/info-pane/sections.tsx';
import { KitSpinner } from '../platform/app-kit/status/activity.tsx';
import { KitStatusDot } from '../platform/app-kit/status/status.tsx';
import { KitText } from '../platform/app-kit/text/KitText.tsx';
import { formatRelativeTime } from '../platform/messages/relativeTime.ts';
import { useTexts } from '../platform/messages/useTranslate.ts';
import { useNowMs } from '../platform/timing/useNowMs.ts';
import { Icon } from '../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import { TaskPinMenu } from './TaskPinMenu.tsx';
import './threads.css';
import { useIsThreadOpen, useAgentTaskActions } from './useThreadRow.ts';
import { type AttentionState, attentionStateOf, type ListedTask, type MarkedThread } from './useThreads.ts';

const GLYPHS = { attention: 'exclamation-circle', done: 'check-circle' } as const;
/** In the sidebar an empty ring would look like something to tick. */
const IDLE_ICONS = { full: 'circle', compact: 'pin', nested: 'arrow-elbow-down-right' } as const;
const STATUS_TEXTS = { attention: text.needsApproval, working: text.working, done: text.finished };

export const TaskStatusGlyph = ({
  state,
  form = 'full',
}: { state: AttentionState } & Pick<ThreadRowProps, 'form'>) => (
  <span className="tamb-thread-glyph" data-state={state} aria-hidden>
    {state === 'working' ? (
      <KitSpinner size="sm" />
    ) : (
      <Icon name={state === 'idle' ? IDLE_ICONS[form] : GLYPHS[state]} />
    )}
  </span>
);

function labelOf({ task, dot }: MarkedThread<ListedTask>) {
  if (dot === 'blocked') return text.openBlocked;
  if (task.status === 'done') return dot ? text.openDoneUnread : text.openDone;
  return dot ? text.openUnread : text.open;
}

export interface ThreadRowProps {
  agentId: string;
  thread: MarkedThread<ListedTask>;
  /** `compact`: one line, without the status. `nested`: the same among the sidebar's Bots, where the arrow keys reach it. */
  form?: 'full' | 'compact' | 'nested';
  /** In place of the glyph for its status. */
  lead?: ReactNode;
  onOpened?(): void;
}

export function ThreadRow({ agentId, thread, form = 'full', lead, onOpened }: ThreadRowProps) {
  const texts = useTexts();
  const { say } = texts;
  const nowMs = useNowMs();
  const [menuAt, setMenuAt] = useState<{ x: number; y: number } | null>(null);
  const { task, dot } = thread;
  const isCompact = form !== 'full';
  const isOpen = useIsThreadOpen({ agentId, taskId: task.id });
  const { open } = useAgentTaskActions({ agentId, taskId: task.id });
  const state = attentionStateOf(thread);
  const name = task.name || say(text.thread);
  const news = task.tracked?.statusLabel || task.unreadPreview;
  const age = task.updatedAtMs
    ? formatRelativeTime(texts, task.updatedAtMs, { nowMs, includeAgo: true })
    : '';
  const status = state === 'idle' ? news || age : say(STATUS_TEXTS[state]);
  // The label holds all that can be seen, for those who press by voice.
  const label = say(labelOf(thread), { name: isCompact || !status ? name : `${name}, ${status}` });
  const isQuiet = isCompact && !isOpen && !dot;
  return (
    <li className="tamb-thread-row" data-current={isOpen || undefined}>
      <button
        type="button"
        className="tamb-thread-row__face"
        aria-label={label}
        aria-current={isOpen ? 'page' : undefined}
        {...(form === 'nested' && { tabIndex: -1, 'data-thread-id': task.id })}
        onClick={() => {
          open();
          onOpened?.();
        }}
        onContextMenu={(event) => {
          event.preventDefault();
          setMenuAt({ x: event.clientX, y: event.clientY });
        }}
      >
        {lead ? (
          <span className="tamb-thread-glyph" aria-hidden>
            {lead}
          </span>
        ) : (
          <TaskStatusGlyph state={state} form={form} />
        )}
        <span className="tamb-thread-row__text">
          <KitText
            level="body2"
            weight={isCompact ? 'regular' : 'medium'}
            color={isQuiet ? 'secondary' : 'primary'}
            truncate
          >
            <bdi>{name}</bdi>
          </KitText>{' '}
          {!isCompact && (
            <KitText level="label" color="tertiary" truncate>
              <bdi>{status}</bdi>
            </KitText>
          )}
        </span>
        {!isCompact && task.pinnedAtMs !== undefined && (
          <span className="tamb-thread-glyph">
            <Icon name="pin" size="xs" />
          </span>
        )}
        {dot === 'unread' && <KitStatusDot status="info" />}
      </button>
      {form !== 'nested' && (
        <InfoPaneMenuButton label={say(text.actions)} isExpanded={menuAt !== null} onOpen={setMenuAt} />
      )}
      <KitContextMenu.Root open={menuAt} onOpenChange={(isShown) => isShown || setMenuAt(null)}>
        <KitContextMenu.Content aria-label={say(text.actions)}>
          <TaskPinMenu agentId={agentId} task={task} />
        </KitContextMenu.Content>
      </KitContextMenu.Root>
    </li>
  );
}
