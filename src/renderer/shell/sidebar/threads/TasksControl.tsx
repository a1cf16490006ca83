import type { ReactElement } from 'react';
import type { TasksPlacement } from '../../../client/ui-state/layoutRecord.ts';
import { useClient } from '../../../client/useClient.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { KitContextMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { KitUnreadBadge } from '../../../platform/app-kit/status/status.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { Tooltip } from '../../../platform/ui-kit/floating/Tooltip.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { needsUser } from '../../../tasks/board-rows/boardRows.ts';
import { useSidebarThreadRows } from '../../../tasks/board-rows/useSidebarThreadRows.ts';
import { text } from './messages.ts';
import '../sidebarPlaces.css';

interface TasksEntry {
  label: string;
  count: number;
  isOpen: boolean;
  onToggle(): void;
}

/** Opens and closes the tasks view, and counts what waits for the user or has news. In the rail it can't be moved. */
export function TasksControl({ place }: { place: TasksPlacement | 'rail' }) {
  const say = useTranslate();
  const { tasksView } = useClient();
  const { waiting, rows } = useSidebarThreadRows();
  const count = waiting.length + rows.filter(needsUser).length;
  const phase = useStore(tasksView.snapshots);
  const entry: TasksEntry = {
    label: count > 0 ? say(text.needYou, { count }) : say(text.tasks),
    count,
    isOpen: phase !== 'closed',
    onToggle: () => tasksView.show(phase === 'board' ? 'closed' : 'board'),
  };
  if (place === 'rail') return <TasksHeaderButton {...entry} />;
  return (
    <TasksPlacementMenu placement={place}>
      <div className="tamb-sidebar-place" data-placement={place}>
        {place === 'header' ? <TasksHeaderButton {...entry} /> : <TasksSidebarRow {...entry} />}
      </div>
    </TasksPlacementMenu>
  );
}

function TasksHeaderButton({ label, count, isOpen, onToggle }: TasksEntry) {
  return (
    <span className="tamb-sidebar-place__button">
      <Tooltip content={useTranslate()(text.tasks)}>
        <IconButton
          icon="list-todo-subtask"
          variant="ghost"
          size="lg"
          aria-label={label}
          isSelected={isOpen}
          onClick={onToggle}
        />
      </Tooltip>
      {count > 0 && <KitUnreadBadge count={count} size="sm" aria-hidden />}
    </span>
  );
}

function TasksSidebarRow({ label, count, isOpen, onToggle }: TasksEntry) {
  return (
    <button
      type="button"
      className="tamb-sidebar-place__row"
      aria-label={label}
      aria-current={isOpen ? 'page' : undefined}
      onClick={onToggle}
    >
      <Icon name="list-todo-subtask" />
      {useTranslate()(text.tasks)} {count > 0 && <KitUnreadBadge count={count} />}
    </button>
  );
}

function TasksPlacementMenu({ placement, children }: { placement: TasksPlacement; children: ReactElement }) {
  const say = useTranslate();
  const { setTasksPlacement } = useClient().uiState;
  const isInHeader = placement === 'header';
  return (
    <KitContextMenu.Root>
      <KitContextMenu.Trigger>{children}</KitContextMenu.Trigger>
      <KitContextMenu.Content aria-label={say(text.tasks)}>
        <KitContextMenu.Item onSelect={() => setTasksPlacement(isInHeader ? 'bottom' : 'header')}>
          {say(isInHeader ? text.moveToBottom : text.moveToHeader)}
        </KitContextMenu.Item>
      </KitContextMenu.Content>
    </KitContextMenu.Root>
  );
}
