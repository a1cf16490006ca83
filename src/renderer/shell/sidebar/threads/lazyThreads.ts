import { THREADS_GATE } from '../../../client/activity/threadMarks.ts';
import { useFeatureGate } from '../../../client/experiments/featureGates.ts';
import { useClient } from '../../../client/useClient.tsx';
import { lazyModule } from '../../../platform/lazyModule.tsx';
import { useStore, useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';

// All that the sidebar's first bundle knows of threads.

/** `sidebarThreads.css` draws to this. */
export const THREAD_ROW_PX = 30;

const threads = lazyModule(() => import('./SidebarThreads.tsx'));
export const SidebarThreads = threads.component((module) => module.SidebarThreads);
export const ThreadsUnderBot = threads.component((module) => module.ThreadsUnderBot);
export const TasksControl = lazyModule(() => import('./TasksControl.tsx')).component(
  (module) => module.TasksControl,
);

/** Without a connection the gate may be unknown, but pins were only ever kept with it on. */
export function useHasSidebarThreads(): boolean {
  const hasPins = useStoreSelector(useClient().pinnedThreads, (pins) => pins.length > 0);
  return useFeatureGate(THREADS_GATE) || hasPins;
}

/** Where the Tasks control stands. Null: there is none. */
export function useTasksPlacement() {
  const placement = useStore(useClient().uiState.tasksPlacement);
  return useFeatureGate(THREADS_GATE) ? placement : null;
}
