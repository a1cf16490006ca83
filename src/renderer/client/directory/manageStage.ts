import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { TasksViewStore } from '../activity/tasksView.ts';
import type { ClientModule } from '../clientModule.ts';
import type { LauncherStore } from '../launcher/launcherStore.ts';
import type { SelectionStore } from '../selection/selection.ts';

export type ManageTab = 'general' | 'knowledge';
export type ManageAnchor = 'routines';

export interface ManageOpenState {
  agentId: string;
  tab: ManageTab;
  /** A new `arrival` brings the same anchor into view again. */
  focus: { anchor: ManageAnchor; arrival: number } | null;
  /** Grows at every open, also of a screen that is open already. */
  request: number;
}

export interface ManageStage {
  /** Null while the screen is closed. */
  snapshots: CellView<ManageOpenState | null>;
  open(agentId: string, tab: ManageTab, anchor?: ManageAnchor): void;
  close(): void;
}

interface ManageStageDeps {
  selection: Pick<SelectionStore, 'snapshots' | 'readSelectCount' | 'readCurrentAgentId'>;
  launcher: Pick<LauncherStore, 'close'>;
  tasksView: TasksViewStore;
}

/** Whether the current Bot's manage screen stands in the place of its chat. Choosing a chat, or the task board, closes it. */
export function createManageStageModule({
  selection,
  launcher,
  tasksView,
}: ManageStageDeps): ClientModule<{ manageStage: ManageStage }> {
  const state = createCell<ManageOpenState | null>(null, { name: 'manage-stage' });
  let openedAtSelectCount = 0;
  const close = () => state.set(null);
  const stops = [
    selection.snapshots.subscribe(() => {
      const isSameBot = selection.readCurrentAgentId() === state.get()?.agentId;
      if (!isSameBot || selection.readSelectCount() !== openedAtSelectCount) close();
    }),
    tasksView.snapshots.subscribe(() => {
      if (tasksView.snapshots.get() !== 'closed') close();
    }),
  ];
  const open: ManageStage['open'] = (agentId, tab, anchor) => {
    launcher.close();
    tasksView.show('closed');
    openedAtSelectCount = selection.readSelectCount();
    state.update((previous) => ({
      agentId,
      tab,
      focus: anchor ? { anchor, arrival: (previous?.focus?.arrival ?? 0) + 1 } : null,
      request: (previous?.request ?? 0) + 1,
    }));
  };
  return {
    members: { manageStage: { snapshots: state, open, close } },
    ports: {},
    lifecycle: { reset: close, dispose: () => stops.forEach((stop) => stop()) },
  };
}
