import type { CommitMode } from './cell.ts';

export interface ActiveFlush {
  /** True while nothing in this flush asked to be shown at once. */
  transitionOnly: boolean;
  /** Runs when all stores of the flush have published. */
  readonly deferred: (() => void)[];
}

/** Groups the publications of many stores, and runs what follows from them once. */
export interface FlushScheduler {
  readonly activeFlush: ActiveFlush | null;
  /** Runs the work inside a flush, which ends with the outermost call. */
  inFlush<A, R>(mode: CommitMode | undefined, work: (argument: A) => R, argument: A): R;
  /** False when no batch is open: the caller then runs the callback itself. */
  defer(callback: () => void): boolean;
  /** Cells that the work changes publish once, when it is done. */
  batch<R>(work: () => R): R;
}

export function createFlushScheduler(): FlushScheduler {
  let activeFlush: ActiveFlush | null = null;
  let openBatch: (() => void)[] | null = null;

  const inFlush: FlushScheduler['inFlush'] = (mode, work, argument) => {
    if (activeFlush) {
      if (mode === 'default') activeFlush.transitionOnly = false;
      return work(argument);
    }
    const flush: ActiveFlush = { transitionOnly: mode === 'transition', deferred: [] };
    activeFlush = flush;
    const outcome = attempt(work, argument);
    const followUp = attempt(runAll, flush.deferred);
    activeFlush = null;
    return settle(outcome, followUp);
  };

  return {
    get activeFlush() {
      return activeFlush;
    },
    inFlush,
    defer(callback) {
      openBatch?.push(callback);
      return openBatch !== null;
    },
    batch(work) {
      if (openBatch) return work();
      const queue: (() => void)[] = [];
      openBatch = queue;
      const outcome = attempt(work, undefined);
      openBatch = null;
      const followUp = attempt(() => inFlush(undefined, runAll, queue), undefined);
      return settle(outcome, followUp);
    },
  };
}

/** The process's own, so that what its stores publish together is shown together. */
export const flushScheduler: FlushScheduler = createFlushScheduler();
export const { batch } = flushScheduler;

type Outcome<R> = { ok: true; value: R } | { ok: false; error: unknown };

function attempt<A, R>(work: (argument: A) => R, argument: A): Outcome<R> {
  try {
    return { ok: true, value: work(argument) };
  } catch (error) {
    return { ok: false, error };
  }
}

function settle<R>(work: Outcome<R>, followUp: Outcome<void>): R {
  if (!work.ok) throw work.error;
  if (!followUp.ok) throw followUp.error;
  return work.value;
}

/** Also runs what is added meanwhile and what comes after a failure; the first failure is thrown at the end. */
function runAll(callbacks: readonly (() => void)[]): void {
  let failure: { error: unknown } | null = null;
  for (const run of callbacks) {
    try {
      run();
    } catch (error) {
      failure ??= { error };
    }
  }
  if (failure) throw failure.error;
}
