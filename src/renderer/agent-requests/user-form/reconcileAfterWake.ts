import type { Clock } from '../../../foundation/clock.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import type { AnswerOutcome } from '../../chat/answers/answerEntry.ts';
import { captureError } from '../../platform/errorReports.ts';

const NAME = 'user-form-wake-reconciliation';
const FIRST_WAIT_MS = 3000;

interface Reconciliation {
  clock: Clock;
  signal: AbortSignal;
  /** Submits no values, which only reminds the Bot of those it has. */
  remind(): Promise<AnswerOutcome<unknown>>;
}

/** For a form whose values were taken while its Bot slept, and that still looks open. Never rejects. */
export async function reconcileAfterWake({ clock, signal, remind }: Reconciliation): Promise<void> {
  const policy = createRetryPolicy({
    name: NAME,
    mode: 'until-signal',
    initialDelayMs: 2000,
    maxDelayMs: 60_000,
    backoffFactor: 3,
    clock,
  });
  const attempt = async () => {
    const outcome = await remind();
    if (signal.aborted || outcome.kind === 'landed' || (outcome.kind === 'refused' && outcome.isStale))
      return;
    const failure =
      outcome.kind === 'failed' ? outcome.error : new Error(`The reminder's outcome: ${outcome.kind}`);
    captureError(failure, { area: NAME, level: 'warning' });
    throw failure;
  };
  try {
    await policy.schedule(1, signal, { kind: 'replace', delayMs: FIRST_WAIT_MS }).elapsed;
    await policy.runWithRetry(attempt, signal);
  } catch (error) {
    if (!signal.aborted) captureError(error, { area: NAME });
  }
}
