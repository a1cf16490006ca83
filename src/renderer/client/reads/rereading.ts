import type { Clock } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { createBackoffReader } from './backoffReader.ts';
import { isAsleepFailure, isRefusedFailure } from './failureKinds.ts';
import type { Rereading } from './readEnvironment.ts';

type ReadCell = CellView<ReadState<unknown>>;

/** This many failures in a row show as loading. Most hiccups are over before the user hears of them. */
const QUIET_FAILURES = 1;

export interface RereadingDeps {
  clock: Clock;
  isOnline: CellView<boolean>;
  isBoxParked: CellView<boolean>;
}

/** Reads a failed read again, with backoff, for as long as a screen shows it. */
export function createRereading({ clock, isOnline, isBoxParked }: RereadingDeps): Rereading {
  const followed = new Map<ReadCell, { screens: number; stop(): void }>();
  const quietCold = createCell(
    { isOffline: !isOnline.get(), held: new Set<CellView<unknown>>() },
    { name: 'quiet-cold' },
  );
  // For the page's life, as `isOnline` is.
  isOnline.subscribe(() => quietCold.update((quiet) => ({ ...quiet, isOffline: !isOnline.get() })));

  const hold = (cell: ReadCell, isHeld: boolean) => {
    const quiet = quietCold.get();
    if (quiet.held.has(cell) === isHeld) return;
    quietCold.set({ ...quiet, held: quiet.held.symmetricDifference(new Set([cell])) });
  };
  /** Neither a sleeping box nor a refusal is mended by asking again. */
  const mayHeal = (state: ReadState<unknown>) =>
    state.status === 'failed' &&
    state.failure.retry !== null &&
    !isRefusedFailure(state.failure) &&
    !(isBoxParked.get() && isAsleepFailure(state.failure, true));

  function follow(cell: ReadCell, reread: () => void): () => void {
    let seen: ReadState<unknown> | null = null;
    let failures = 0;
    const reader = createBackoffReader({
      name: 'shown-read',
      clock,
      facts() {
        const isInFlight = cell.get().status === 'loading';
        return { isStale: isInFlight ? failures > 0 : mayHeal(cell.get()), isInFlight };
      },
      isOnline: isOnline.get,
      retry: reread,
    });
    const evaluate = () => {
      const state = cell.get();
      if (state !== seen && state.status !== 'loading')
        failures = state.status === 'failed' ? failures + 1 : 0;
      seen = state;
      hold(cell, mayHeal(state) && failures <= QUIET_FAILURES);
      reader.evaluate();
    };
    const stops = [cell, isOnline, isBoxParked].map((source) => source.subscribe(evaluate));
    evaluate();
    return () => {
      for (const stop of stops) stop();
      reader.dispose();
      hold(cell, false);
    };
  }

  return {
    quietCold,
    rereadSubscriber: (cell, reread) => (fn) => {
      const entry = followed.get(cell) ?? { screens: 0, stop: follow(cell, reread) };
      followed.set(cell, entry);
      entry.screens++;
      const unsubscribe = cell.subscribe(fn);
      return () => {
        unsubscribe();
        if (--entry.screens > 0) return;
        followed.delete(cell);
        entry.stop();
      };
    },
  };
}
