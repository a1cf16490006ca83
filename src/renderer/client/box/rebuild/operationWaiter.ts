import type { BoxMigrationFeed } from '../boxMigration.ts';

/** Waits for the end of one migration, whose events may come before its id is known. */
export interface OperationWaiter {
  accept(operationId: string): void;
  wait: Promise<void>;
  /** Ends the wait as a success. */
  dispose(): void;
}

export function createOperationWaiter(feed: BoxMigrationFeed, failureText: string): OperationWaiter {
  const { promise: wait, resolve, reject } = Promise.withResolvers<void>();
  let acceptedId: string | null = null;
  const look = () => {
    const event = feed.getRawEvent();
    if (event?.operationId !== acceptedId) return;
    if (event.phase === 'failed') reject(new Error(failureText));
    if (event.phase === 'done') resolve();
  };
  const stopWatching = feed.snapshots.subscribe(look);
  wait.then(stopWatching, stopWatching);
  return {
    accept(operationId) {
      acceptedId = operationId;
      look();
    },
    wait,
    dispose: () => resolve(),
  };
}
