import type { ComponentProps, ReactNode } from 'react';
import { AgentAvatar } from '../../avatars/AgentAvatar.tsx';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { useRowDecision } from '../../platform/app-kit/buttons/useRowDecision.ts';
import { IconButton, type IconButtonProps } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { type KitStatus, KitStatusDot } from '../../platform/app-kit/status/status.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { TaskGroup } from './boardRows.ts';

export type Density = 'regular' | 'compact';

export interface RowPlace {
  density: Density;
  isFirstInSection: boolean;
  isTabStop: boolean;
}

export interface StatusLine {
  text: string;
  tone?: 'warn';
}

const DOTS: Partial<Record<TaskGroup, KitStatus>> = { attention: 'needs-attention', unread: 'info' };

export const TaskBoardRowFrame = ({
  isFirst,
  ...attributes
}: ComponentProps<'div'> & { isFirst: boolean }) => (
  <div
    {...attributes}
    className="tamb-task-row"
    data-task-board-row=""
    data-divided={!isFirst || undefined}
  />
);

interface RowButtonProps extends Omit<ComponentProps<'button'>, 'name'> {
  agentId: string;
  group?: TaskGroup;
  density: Density;
  name: ReactNode;
  status?: StatusLine | null;
  isTabStop: boolean;
}

/** The row's button, with the Bot's avatar at its start. Its children stand at its end. */
export function TaskBoardRowButton({
  agentId,
  group,
  density,
  name,
  status,
  isTabStop,
  children,
  ...attributes
}: RowButtonProps) {
  const agent = useAgentRow(agentId);
  const bot = useAgentLabel(agent);
  const dot = group && DOTS[group];
  return (
    <button {...attributes} type="button" className="tamb-task-row__face" tabIndex={isTabStop ? 0 : -1}>
      <span className="tamb-task-row__lead" aria-hidden>
        {agent && <AgentAvatar agent={agent} fillPx={density === 'compact' ? 24 : 28} />}
        {dot && <KitStatusDot status={dot} />}
      </span>
      <span className="tamb-task-row__text">
        <KitText level="body2" weight="medium" truncate>
          <bdi>{name}</bdi>
        </KitText>
        <KitText level="label" color="tertiary" truncate>
          <bdi>{bot.name}</bdi>
          {status && ' · '}
          {status && <bdi data-tone={status.tone}>{status.text}</bdi>}
        </KitText>
      </span>
      <span className="tamb-task-row__end">{children}</span>
    </button>
  );
}

interface RowActionProps extends Omit<IconButtonProps, 'onClick'> {
  title: string;
  isTabStop: boolean;
  onClick(): void;
}

/**
 * Shows under the pointer and with the focus. Tab reaches it from its own row. Whichever thread has news goes to the top,
 * and brings another one under the pointer.
 */
export function TaskBoardRowAction({ title, isTabStop, onClick, ...button }: RowActionProps) {
  return (
    <Tooltip content={title}>
      <IconButton
        {...button}
        {...useRowDecision(button['aria-label'], onClick)}
        className="tamb-task-row__action"
        variant="ghost"
        rounded
        tabIndex={isTabStop ? 0 : -1}
      />
    </Tooltip>
  );
}

export const FilesPill = ({ children }: { children: string }) => (
  <span className="tamb-task-row__files">
    <Icon name="paperclip" size="xs" />
    {children}
  </span>
);
