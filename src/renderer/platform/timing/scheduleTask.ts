import { captureError } from '../errorReports.ts';

/** How long a task of each kind can wait for a quiet moment. */
const latestMs = {
  /** Prepares what the user will probably want next. */
  'warm-up': 2000,
};

export type TaskKind = keyof typeof latestMs;

/** Runs the callback when the page has nothing to draw. The returned function cancels it. */
export function scheduleTask(kind: TaskKind, run: () => void): () => void {
  const task = requestIdleCallback(
    () => {
      try {
        run();
      } catch (error) {
        captureError(error, { area: kind });
      }
    },
    { timeout: latestMs[kind] },
  );
  return () => cancelIdleCallback(task);
}
