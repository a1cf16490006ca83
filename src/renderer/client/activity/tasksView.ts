import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { ClientModule } from '../clientModule.ts';
import type { LauncherStore } from '../launcher/launcherStore.ts';
import type { SelectionStore } from '../selection/selection.ts';

/** `board`: in the chat's place. `thread`: one was opened from it; the board stays beside that, and returns after it. */
export type TasksViewPhase = 'closed' | 'board' | 'thread';

export interface TasksViewStore {
  snapshots: CellView<TasksViewPhase>;
  show(phase: TasksViewPhase): void;
}

export interface TasksViewDeps {
  selection: Pick<SelectionStore, 'snapshots' | 'readSelectCount'>;
  launcher: Pick<LauncherStore, 'snapshots' | 'close'>;
}

/** Whether the tasks view is open. Choosing a chat, or beginning a new one, closes it. */
export function createTasksViewModule({
  selection,
  launcher,
}: TasksViewDeps): ClientModule<{ tasksView: TasksViewStore }> {
  const phase = createCell<TasksViewPhase>('closed', { name: 'tasks-view' });
  let shownAtSelectCount = 0;
  const close = () => phase.set('closed');
  const stops = [
    selection.snapshots.subscribe(() => {
      if (selection.readSelectCount() !== shownAtSelectCount) close();
    }),
    launcher.snapshots.subscribe(() => {
      if (launcher.snapshots.get().phase !== 'closed') close();
    }),
  ];
  function show(next: TasksViewPhase): void {
    shownAtSelectCount = selection.readSelectCount();
    launcher.close();
    phase.set(next);
  }
  const dispose = () => {
    for (const stop of stops) stop();
  };
  return {
    members: { tasksView: { snapshots: phase, show } },
    ports: {},
    lifecycle: { reset: close, dispose },
  };
}
