import { type KeyboardEvent, useId, useState } from 'react';
import { focusComposer, focusOpenComposer } from '../../chat/composer/intake/fillComposer.ts';
import { NEW_TASK_SLOT_KEY } from '../../client/send/drafts/slotKeys.ts';
import { useClient } from '../../client/useClient.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton, type IconButtonProps } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { isKitLayerOpen } from '../../platform/overlays/openSurfaces.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { SegmentedControl } from '../../platform/ui-kit/choices/SegmentedControl.tsx';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import { sidebarStatusSections, TASK_GROUPS } from '../board-rows/boardRows.ts';
import type { Density } from '../board-rows/rowPieces.tsx';
import { TaskThreadList } from '../board-rows/TaskThreadList.tsx';
import { canHaveThreads, useSidebarThreadRows } from '../board-rows/useSidebarThreadRows.ts';
import { TaskComposerGroup } from '../new-task/TaskComposerGroup.tsx';
import { useTasksComposerTarget } from '../new-task/useTasksComposerTarget.ts';
import { attentionStateOf } from '../useThreads.ts';
import { text } from './messages.ts';
import { TasksEmptyState } from './TasksEmptyState.tsx';
import './tasksView.css';
import { useBoardReadState } from './useBoardReadState.ts';
import { isComposingKey } from '../../platform/input/composingKey.ts';
import { isKeyHandled } from '../../platform/input/unusedEscape.ts';

/** Each Bot takes a call of its own. This many are asked at first, and with each "Load more". */
const ASKED_BOTS = 50;

// A finished task with a new reply stands among the new replies.
const FILTERS = [
  { id: 'all', groups: TASK_GROUPS, empty: text.emptyTitle },
  { id: 'needsYou', groups: ['attention', 'unread'], empty: text.noneNeedYou },
  { id: 'open', groups: ['attention', 'unread', 'working', 'idle'], isFinished: false, empty: text.noneOpen },
  { id: 'finished', groups: ['unread', 'done'], isFinished: true, empty: text.noneFinished },
] as const;

/** The tasks of all Bots. `compact`: as a column beside the thread that was opened from it, and without a composer. */
export function TasksView({ density }: { density: Density }) {
  const say = useTranslate();
  const client = useClient();
  const headingId = useId();
  const [filterId, setFilterId] = useState<(typeof FILTERS)[number]['id']>('all');
  const filter = FILTERS.find(({ id }) => id === filterId) ?? FILTERS[0];
  const [askedBots, setAskedBots] = useState(ASKED_BOTS);
  const { botIds, waiting, rows, pending } = useSidebarThreadRows(askedBots);
  const botCount = useStoreSelector(
    client.roster.snapshots,
    ({ agents }) => agents.rows.filter(canHaveThreads).length,
  );
  const unaskedCount = botCount - botIds.length;
  const { isLoading, retry } = useBoardReadState(botIds);
  const target = useTasksComposerTarget();
  const filteredRows =
    'isFinished' in filter
      ? rows.filter((row) => (attentionStateOf(row) === 'done') === filter.isFinished)
      : rows;
  const items = sidebarStatusSections(filter.groups, pending, filteredRows, waiting);

  const close = () => {
    client.tasksView.show('closed');
    requestAnimationFrame(() => focusOpenComposer(client));
  };
  const compose = () => {
    client.tasksView.show('board');
    focusComposer(client, NEW_TASK_SLOT_KEY);
  };
  const closeOnEscape = ({ key, nativeEvent }: KeyboardEvent) => {
    if (key !== 'Escape' || isKeyHandled(nativeEvent) || isComposingKey(nativeEvent) || isKitLayerOpen())
      return;
    close();
  };

  function body() {
    if (items.length > 0) return <TaskThreadList items={items} density={density} />;
    if (waiting.length + rows.length + pending.length > 0)
      return <p className="tamb-tasks-view__empty">{say(filter.empty)}</p>;
    if (!isLoading) return !retry && <TasksEmptyState />;
    return (
      <div className="tamb-tasks-view__empty" role="status" aria-label={say(text.loading)}>
        <KitSpinner />
      </div>
    );
  }
  return (
    <section
      role={density === 'regular' ? 'main' : undefined}
      className="tamb-tasks-view"
      data-density={density}
      aria-labelledby={headingId}
      onKeyDown={closeOnEscape}
    >
      <header>
        <h1 id={headingId}>{say(text.tasks)}</h1>
        {target && <HeaderButton icon="pencil-square" label={say(text.newTask)} onClick={compose} />}
        <HeaderButton icon="x" label={say(text.close)} onClick={close} />
      </header>
      <div className="tamb-tasks-view__scroller" tabIndex={density === 'regular' ? -1 : undefined}>
        <div className="tamb-tasks-view__column">
          <div className="tamb-tasks-view__filters">
            <SegmentedControl
              size="sm"
              aria-label={say(text.filter)}
              value={filterId}
              onValueChange={setFilterId}
            >
              {FILTERS.map(({ id }) => (
                <SegmentedControl.Item key={id} value={id}>
                  {say(text[id])}
                </SegmentedControl.Item>
              ))}
            </SegmentedControl>
          </div>
          {retry && (
            <p className="tamb-tasks-view__note" role="alert">
              {say(text.readFailed)}
              <Button variant="ghost" size="sm" onClick={retry}>
                {say(text.retry)}
              </Button>
            </p>
          )}
          {body()}
          {unaskedCount > 0 && (
            <p className="tamb-tasks-view__note">
              {say(text.unasked, { count: unaskedCount })}
              <Button variant="ghost" size="sm" onClick={() => setAskedBots(botIds.length + ASKED_BOTS)}>
                {say(text.askMore)}
              </Button>
            </p>
          )}
        </div>
      </div>
      {target && density === 'regular' && (
        <TaskComposerGroup target={target} onSent={() => filterId !== 'open' && setFilterId('all')} />
      )}
    </section>
  );
}

const HeaderButton = ({ label, ...button }: IconButtonProps & { label: string }) => (
  <Tooltip content={label}>
    <IconButton {...button} rounded size="lg" aria-label={label} />
  </Tooltip>
);
