import { type Clock, realClock } from '../../../foundation/clock.ts';
import { createBackoffReader } from '../reads/backoffReader.ts';
import { createSerialQueue, type SerialQueue } from '../serialQueue.ts';

/** For what the user changes here, and expects to find again. */
export interface WriteQueue extends SerialQueue {
  /**
   * Runs the task in its turn and, if it fails, again at growing intervals until it succeeds. The task must write what
   * is newest when it runs: however often the same one fails, only one retry waits.
   */
  postUntilDone(task: () => Promise<void>): void;
  /** Everything queued so far has run, and what failed earlier once more. */
  settled(): Promise<void>;
}

export function createWriteQueue(area: string, clock: Clock = realClock): WriteQueue {
  const queue = createSerialQueue(area);
  const failed = new Set<() => Promise<void>>();
  let running = 0;
  const retries = createBackoffReader({
    name: `${area}-retry`,
    clock,
    facts: () => ({ isStale: failed.size > 0, isInFlight: running > 0 }),
    isOnline: () => true,
    retry: retryFailed,
  });

  const postUntilDone: WriteQueue['postUntilDone'] = (task) => {
    running++;
    queue.post(async () => {
      failed.delete(task);
      try {
        await task();
      } catch (error) {
        failed.add(task);
        throw error;
      } finally {
        running--;
        retries.evaluate();
      }
    });
  };
  function retryFailed() {
    failed.forEach(postUntilDone);
  }

  return {
    ...queue,
    postUntilDone,
    settled() {
      retryFailed();
      return queue.settled();
    },
  };
}
