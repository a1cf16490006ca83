import { type Clock, elapsedMs } from '../../../foundation/clock.ts';

/** Any read that still answers takes less than this. */
const OVERDUE_MS = 30_000;

/** Knows which reads only repeat an earlier one. Those can be given up for a newer one without a loss. */
export interface RereadTracker {
  /** Takes the place of the key's earlier read. */
  start(key: string): AbortSignal;
  /** Reads that the work starts count as repeated ones. */
  rereading<T>(work: () => T): T;
  isRereading(): boolean;
  isReread(key: string): boolean;
  /** Answers whether there was one to abort. */
  abortReread(key: string): boolean;
  isRereadOverdue(key: string): boolean;
  abortRereadIfOverdue(key: string): boolean;
  end(key: string): void;
}

export function createRereadTracker(clock: Clock): RereadTracker {
  const reads = new Map<string, { startedAt: number; controller: AbortController; isReread: boolean }>();
  let isRereading = false;

  const isReread = (key: string) => reads.get(key)?.isReread ?? false;
  const isRereadOverdue = (key: string) => {
    const read = reads.get(key);
    return read?.isReread === true && elapsedMs(read.startedAt, clock.monotonicNow()) > OVERDUE_MS;
  };
  const abortReread = (key: string) => {
    if (!isReread(key)) return false;
    reads.get(key)?.controller.abort();
    return reads.delete(key);
  };

  return {
    start(key) {
      const controller = new AbortController();
      reads.set(key, { startedAt: clock.monotonicNow(), controller, isReread: isRereading });
      return controller.signal;
    },
    rereading(work) {
      const before = isRereading;
      isRereading = true;
      try {
        return work();
      } finally {
        isRereading = before;
      }
    },
    isRereading: () => isRereading,
    isReread,
    abortReread,
    isRereadOverdue,
    abortRereadIfOverdue: (key) => isRereadOverdue(key) && abortReread(key),
    end: (key) => void reads.delete(key),
  };
}
