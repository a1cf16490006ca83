import { THREADS_GATE } from '../../../client/activity/threadMarks.ts';
import { useFeatureGate } from '../../../client/experiments/featureGates.ts';
import { useClient } from '../../../client/useClient.tsx';
import { lazyModule } from '../../../platform/lazyModule.tsx';
import { useStore, useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';

// All that the sidebar's first bundle knows of threads.

/** Must match `sidebarThreads.css`. */
export const THREAD_ROW_PX = 30;
/** A section of pinned threads without its rows: the label, and the room below. */
const PINS_FRAME_PX = 38;

const threads = lazyModule(() => import('./SidebarThreads.tsx'));
export const SidebarThreads = threads.component((module) => module.SidebarThreads, RoomForPinnedThreads);
export const ThreadsUnderBot = threads.component((module) => module.ThreadsUnderBot);
export const TasksControl = lazyModule(() => import('./TasksControl.tsx')).component(
  (module) => module.TasksControl,
);

/** Without a connection the gate may be unknown, but pins were only ever kept with it on. */
export function useHasSidebarThreads(): boolean {
  const hasPins = useStoreSelector(useClient().pinnedThreads, (pins) => pins.length > 0);
  return useFeatureGate(THREADS_GATE) || hasPins;
}

/** Keeps the Bots where they will be, so that no click in the first second hits another one. */
function RoomForPinnedThreads() {
  const { pinnedThreads, roster } = useClient();
  const pins = useStore(pinnedThreads);
  const { agentsById } = useStore(roster.snapshots);
  const shown = pins.filter(({ agentId }) => {
    const agent = agentsById.get(agentId);
    return agent && !agent.isHiddenFromSidebar;
  });
  const sections = new Set(shown.map(({ agentId }) => agentId)).size;
  return <div style={{ height: sections * PINS_FRAME_PX + shown.length * THREAD_ROW_PX }} />;
}

/** Where the Tasks control stands. Null: there is none. */
export function useTasksPlacement() {
  const placement = useStore(useClient().uiState.tasksPlacement);
  return useFeatureGate(THREADS_GATE) ? placement : null;
}
