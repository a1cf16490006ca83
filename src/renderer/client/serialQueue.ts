import { createTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import { reportOutcome } from '../platform/errorReports.ts';

export type TaskOutcome<T> = { ok: true; value: T } | { ok: false; error: unknown };

/** A task queue for stores, where a failure is an outcome. */
export interface SerialQueue {
  enqueue<T>(task: () => Promise<T> | T): Promise<TaskOutcome<T>>;
  /** For tasks that nobody waits for; a failure is reported. */
  post(task: () => unknown): void;
  /** Everything queued so far has run. */
  settled(): Promise<void>;
}

export function createSerialQueue(area: string): SerialQueue {
  const queue = createTaskQueue();
  const enqueue = <T>(task: () => Promise<T> | T): Promise<TaskOutcome<T>> =>
    queue.run(task).then(
      (value) => ({ ok: true, value }),
      (error: unknown) => ({ ok: false, error }),
    );
  return {
    enqueue,
    post: (task) => reportOutcome(area, enqueue(task)),
    settled: queue.settled,
  };
}
