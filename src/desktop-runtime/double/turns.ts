/**
 * Runs what reaches the app from outside in a turn of its own, as the real runtime does: a command returns before
 * its events are heard. Nothing is heard once the process has ended.
 */
export type Later = (run: () => void) => void;

export const createLater =
  (hasEnded: () => boolean): Later =>
  (run) =>
    queueMicrotask(() => {
      if (!hasEnded()) run();
    });
