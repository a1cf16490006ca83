import type { TranscriptEntry } from '../../card-formats/transcriptEntry.ts';
import { DAY_MS } from '../../foundation/timing/durations.ts';
import type { MarkedThread } from './useThreads.ts';

export type Placement = 'active' | 'overflow' | 'stale';

const WEEK_MS = 7 * DAY_MS;

const mustShow = ({ task, dot, isWorking }: MarkedThread): boolean =>
  task.pinnedAtMs !== undefined || task.unreadEntryId !== undefined || dot === 'blocked' || isWorking;

export function placeThreads(
  threads: readonly MarkedThread[],
  conversation: readonly Pick<TranscriptEntry, 'taskId' | 'timestampMs'>[],
  lastOpenedAtMs: (taskId: string) => number | null,
  nowMs: number,
): Map<string, Placement> {
  const touchedAtMs = new Map(conversation.map(({ taskId, timestampMs }) => [taskId, timestampMs]));
  const placementOf = (thread: MarkedThread): Placement => {
    const { id, updatedAtMs, unreadAtMs = 0 } = thread.task;
    const ageMs =
      nowMs - Math.max(updatedAtMs, unreadAtMs, lastOpenedAtMs(id) ?? 0, touchedAtMs.get(id) ?? 0);
    if (mustShow(thread) || ageMs < DAY_MS) return 'active';
    return ageMs < WEEK_MS ? 'overflow' : 'stale';
  };
  return new Map(threads.map((thread) => [thread.task.id, placementOf(thread)]));
}

/** The ids of each list. A thread that came after the placement is active, and so is one that now needs to be seen. */
export function arrangeThreads(threads: readonly MarkedThread[], placement: ReadonlyMap<string, Placement>) {
  const idsAt = (wanted: Placement) =>
    threads
      .filter(
        (thread) => (mustShow(thread) ? 'active' : (placement.get(thread.task.id) ?? 'active')) === wanted,
      )
      .map(({ task }) => task.id);
  return { active: idsAt('active'), overflow: idsAt('overflow') };
}
