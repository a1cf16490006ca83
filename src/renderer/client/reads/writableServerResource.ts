import { shownValue } from '../../../foundation/resources/readState.ts';
import { createRevalidatingResource } from './revalidating.ts';

export type WriteOutcome = { ok: true } | { ok: false; error: unknown };

/** A value that the server owns and this page changes. No read that began before a write can undo it on screen. */
export function createWritableServerResource<T>(
  ...reading: Parameters<typeof createRevalidatingResource<T>>
) {
  const {
    resource,
    revalidate,
    retry: reload,
    install,
    supersede,
  } = createRevalidatingResource<T>(...reading);
  let last = Promise.resolve<WriteOutcome>({ ok: true });
  let queuedCount = 0;

  return {
    resource,
    install,
    reload,
    refresh: () => void reload(),
    latest: () => shownValue(resource.snapshots.get()),
    revalidate(): void {
      if (queuedCount === 0) revalidate();
    },
    /** Reads again whatever comes of the write: one whose answer was lost may have landed. */
    afterWrite<Result>(write: Promise<Result>): Promise<Result> {
      supersede();
      return write.finally(() => void reload());
    },
    /** One operation after the other; each hears how the one before it ended. */
    serialize<Result>(operation: (previous: WriteOutcome) => Promise<Result>): Promise<Result> {
      queuedCount++;
      const result = last.then(operation).finally(() => queuedCount--);
      last = result.then(
        () => ({ ok: true }),
        (error: unknown) => ({ ok: false, error }),
      );
      return result;
    },
  };
}
