import { reportOutcome } from '../platform/errorReports.ts';

export type TaskOutcome<T> = { ok: true; value: T } | { ok: false; error: unknown };

/** Runs tasks one after another, in the order in which they came. */
export interface SerialQueue {
  enqueue<T>(task: () => Promise<T> | T): Promise<TaskOutcome<T>>;
  /** For tasks that nobody waits for; a failure is reported. */
  post(task: () => unknown): void;
  /** Everything queued so far has run. */
  settled(): Promise<void>;
}

export function createSerialQueue(area: string): SerialQueue {
  let last: Promise<unknown> = Promise.resolve();
  const enqueue = <T>(task: () => Promise<T> | T): Promise<TaskOutcome<T>> => {
    const outcome = last.then(task).then(
      (value): TaskOutcome<T> => ({ ok: true, value }),
      (error: unknown): TaskOutcome<T> => ({ ok: false, error }),
    );
    last = outcome;
    return outcome;
  };
  return {
    enqueue,
    post: (task) => reportOutcome(area, enqueue(task)),
    async settled() {
      await last;
    },
  };
}
