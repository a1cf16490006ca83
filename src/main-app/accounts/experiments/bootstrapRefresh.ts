import type { Clock } from '../../../foundation/clock.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import type { PollingRun } from '../../../foundation/timing/pollingRun.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import type { BootstrapAnswer, LogProblem } from './bootstrapFetch.ts';

/** Asks the backend now and again, one question at a time. */
export interface BootstrapRefresh {
  start(): void;
  /** Joins the question that is under way, or asks now. Never fails. */
  refresh(): Promise<void>;
  /** Asks anew for an account that has just changed. */
  restart(): void;
  inFlight(): Promise<void> | null;
  dispose(): Promise<void>;
}

const BOOTSTRAP_TIMEOUT_MS = 15_000;
const LONGEST_WAIT_MS = 30 * 60_000;

export function createBootstrapRefresh(deps: {
  fetch(signal: AbortSignal): Promise<BootstrapAnswer>;
  apply(config: string, accountScope: AccountScope | null): void;
  pollIntervalMs: number;
  clock: Clock;
  log: LogProblem;
}): BootstrapRefresh {
  const { clock } = deps;
  const deadline = createDeadlinePolicy({
    name: 'tamb-experiments-bootstrap',
    timeoutMs: BOOTSTRAP_TIMEOUT_MS,
    clock,
  });
  const retries = createRetryPolicy({
    name: 'tamb-experiments-refresh-retry',
    mode: 'until-signal',
    initialDelayMs: 5000,
    maxDelayMs: LONGEST_WAIT_MS,
    clock,
  });
  /** The backend may ask for a longer wait. */
  let retryAfterMs = 0;
  const polling = createPollingPolicy({
    name: 'tamb-experiments-refresh-poll',
    intervalMs: deps.pollIntervalMs,
    retry: {
      schedule: (attempt) => retries.schedule(attempt, undefined, { kind: 'minimum', delayMs: retryAfterMs }),
    },
    clock,
  });
  let run: PollingRun | null = null;
  let asking = new AbortController();
  let inFlight: Promise<void> | null = null;
  let isDisposed = false;

  const ask = async (): Promise<void> => {
    asking = new AbortController();
    const { signal } = asking;
    try {
      const answer = await deadline.run(deps.fetch, signal);
      if (!signal.aborted) {
        retryAfterMs = answer.kind === 'refused' ? (answer.retryAfterMs ?? 0) : 0;
        if (answer.kind === 'refused' || answer.config === undefined)
          throw new Error('The backend returned no bootstrap');
        return deps.apply(answer.config, answer.accountScope);
      }
    } catch (error) {
      if (!signal.aborted) throw error;
    }
    if (!isDisposed) await ask();
  };
  const tick = () => {
    const asked = ask();
    inFlight = asked
      .catch((error: unknown) => deps.log('bootstrap_failed', error))
      .finally(() => {
        inFlight = null;
      });
    return asked;
  };

  return {
    start() {
      if (!isDisposed) run ??= polling.start(tick);
    },
    async refresh() {
      if (!inFlight) run?.poke();
      await inFlight;
    },
    restart() {
      if (inFlight) asking.abort();
      else run?.poke();
    },
    inFlight: () => inFlight,
    async dispose() {
      isDisposed = true;
      run?.dispose();
      asking.abort();
      await inFlight;
    },
  };
}
