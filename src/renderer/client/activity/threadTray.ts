import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { DAY_MS } from '../../../foundation/timing/durations.ts';

/** What the tray weighs of a thread, be it a task or a coding run. */
export interface ThreadTrayFacts {
  id: string;
  isPinned?: boolean;
  isBlocked?: boolean;
  isUnread?: boolean;
  isWorking: boolean;
  isFinished?: boolean;
  lastMessageAtMs: number;
}

/** `overflow` shows on request, `stale` not at all. */
export type Placement = 'active' | 'overflow' | 'stale';

const WEEK_MS = 7 * DAY_MS;

const mustShow = ({ isPinned, isBlocked, isUnread, isWorking }: ThreadTrayFacts): boolean =>
  isPinned || isBlocked || isUnread || isWorking;

/** The thread that an entry belongs to, or the coding run that it was said to or by. */
const touchedBy = (entry: TranscriptEntry): string | undefined =>
  entry.taskId ?? (entry.kind === 'message' ? (entry.fromAgent ?? entry.toAgent)?.id : undefined);

/** When the user last spoke in the conversation itself, and not in one of its threads. */
const lastSentAtMsIn = (conversation: readonly TranscriptEntry[]): number =>
  conversation.findLast(
    (entry) => entry.kind === 'message' && entry.role === 'user' && !entry.fromAgent && !entry.taskId,
  )?.timestampMs ?? 0;

/** A finished thread makes room as soon as the user has gone on to something else. */
export function placeThreads(
  threads: readonly ThreadTrayFacts[],
  conversation: readonly TranscriptEntry[],
  lastOpenedAtMs: (id: string) => number | null,
  nowMs: number,
): Map<string, Placement> {
  const touchedAtMs = new Map(conversation.map((entry) => [touchedBy(entry), entry.timestampMs]));
  const lastSentAtMs = lastSentAtMsIn(conversation);
  const placementOf = (thread: ThreadTrayFacts): Placement => {
    const { id, lastMessageAtMs, isFinished } = thread;
    const movedAtMs = Math.max(lastMessageAtMs, lastOpenedAtMs(id) ?? 0, touchedAtMs.get(id) ?? 0);
    const ageMs = nowMs - movedAtMs;
    const isPassed = isFinished && lastSentAtMs > movedAtMs;
    if (mustShow(thread) || (ageMs < DAY_MS && !isPassed)) return 'active';
    return ageMs < WEEK_MS ? 'overflow' : 'stale';
  };
  return new Map(threads.map((thread) => [thread.id, placementOf(thread)]));
}

/** The ids of each list. A thread that came after the placement is active, and so is one that now needs to be seen. */
export function arrangeThreads(
  threads: readonly ThreadTrayFacts[],
  placement: ReadonlyMap<string, Placement>,
) {
  const idsAt = (wanted: Placement) =>
    threads
      .filter((thread) => (mustShow(thread) ? 'active' : (placement.get(thread.id) ?? 'active')) === wanted)
      .map(({ id }) => id);
  return { active: idsAt('active'), overflow: idsAt('overflow') };
}
