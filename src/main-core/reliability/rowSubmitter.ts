import type { Clock } from '../../foundation/clock.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../foundation/timing/timerSlot.ts';
import { rowIdOf, type SkevReliabilityOutbox } from './outbox.ts';
import type { ReliabilityRow } from './rows.ts';
import type { RowLevel } from './signals.ts';

export interface RowSubmitter {
  start(): void;
  rowAdded(level: RowLevel): void;
  /** Resolves when nothing is being sent. */
  settled(): Promise<void>;
  dispose(): void;
}

export interface RowSubmitterOptions {
  outbox: SkevReliabilityOutbox;
  submit(rows: readonly ReliabilityRow[], signal: AbortSignal): Promise<void>;
  /** Older rows aren't sent. */
  maxRowAgeMs: number;
  onRejected(): void;
  clock: Clock;
}

const BATCH = 50;
const SUBMIT_MS = 10_000;
const RETRY_MS = 60_000;

/** Sends the outbox batch by batch. Errors are sent at once, and other rows wait for more to join them. */
export function submitReliabilityRows(options: RowSubmitterOptions): RowSubmitter {
  const { outbox, submit, maxRowAgeMs, onRejected, clock } = options;
  const deadline = createDeadlinePolicy({ name: 'skev-submit-rows', timeoutMs: SUBMIT_MS, clock });
  const retry = createDelayPolicy({ name: 'skev-submit-rows-later', delayMs: RETRY_MS, clock });
  const timer = createTimerSlot();
  let isScheduled = false;
  let running: Promise<void> | null = null;
  let isWantedAgain = false;
  let isOver = false;
  /** A submit that was given up may still be on its way, and the service takes one batch at a time. */
  let lastSubmit: Promise<unknown> = Promise.resolve();

  /** Whether to try again later. */
  const drain = async (): Promise<boolean> => {
    while (!isOver) {
      await lastSubmit;
      const batch = (await outbox.pending(clock.now(), maxRowAgeMs)).slice(0, BATCH);
      if (batch.length === 0) return false;
      try {
        await deadline.run((signal) => {
          const sent = submit(batch, signal);
          lastSubmit = sent.catch(() => {});
          return sent;
        });
      } catch {
        onRejected();
        return true;
      }
      const isRemoved = await outbox.remove(new Set(batch.map(({ metadata }) => rowIdOf(metadata))));
      if (!isRemoved) return true;
    }
    return false;
  };
  const schedule = () => {
    if (isScheduled || isOver) return;
    isScheduled = true;
    timer.arm(
      retry.arm(() => {
        timer.fired();
        run();
      }),
    );
  };
  const run = () => {
    if (isOver) return;
    if (running) {
      isWantedAgain = true;
      return;
    }
    isScheduled = false;
    timer.clear();
    running = drain().then((isDue) => {
      running = null;
      if (isWantedAgain) {
        isWantedAgain = false;
        run();
      } else if (isDue) schedule();
    });
  };

  return {
    start: run,
    rowAdded(level) {
      if (level === 'error') run();
      else if (!running) schedule();
      // If a batch is on its way, the next look into the outbox finds the new row.
    },
    async settled() {
      while (running) await running;
    },
    dispose() {
      isOver = true;
      timer.dispose();
    },
  };
}
