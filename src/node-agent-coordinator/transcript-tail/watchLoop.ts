import type { Handle } from '../../foundation/clock.ts';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { invariant } from '../../foundation/errors/invariant.ts';
import { unreachable } from '../../foundation/errors/unreachable.ts';
import type { DelayHint } from '../../foundation/timing/backoff.ts';
import type { RetryPolicy } from '../../foundation/timing/retry.ts';
import { HostRefusedError } from '../hostRefusedError.ts';
import type { BackendReturnTracker } from './backendReturn.ts';
import { FAILURES_TO_FALL_BACK, LONG_WAIT_MS, type TailTiming } from './timing.ts';
import type { TranscriptBackend } from './transcriptBackend.ts';
import { type PlannedEnd, StreamStalledError, type WatchAttempts } from './watchAttempt.ts';

export interface WatchLoop extends Handle {
  start(): void;
  /** Restarts the loop if it has ended for want of Bots. */
  resume(): void;
  /** Ends the open stream, or the wait for the next. */
  interrupt(as: PlannedEnd): void;
}

export interface WatchLoopDeps {
  attempts: WatchAttempts;
  tracker: BackendReturnTracker;
  backend: Pick<TranscriptBackend, 'isReachable'>;
  isNeeded(): boolean;
  fallBack(reason: string, options: { isRecoverable: boolean }): void;
  timing: TailTiming;
  log(line: string): void;
}

const SHORTEST_PAUSE: DelayHint = { kind: 'minimum', delayMs: 100 };

/** Keeps one watch stream open for as long as there is a Bot to follow. */
export function createWatchLoop(deps: WatchLoopDeps): WatchLoop {
  const { attempts, tracker, backend, timing, log } = deps;
  const lifetime = new AbortController();
  let isRunning = false;
  let waiting: AbortController | null = null;
  let hasNetworkReturned = false;

  const wait = async (
    policy: RetryPolicy,
    attempt: number,
    options: { until?: AbortSignal; hint?: DelayHint } = {},
  ) => {
    const { until, hint } = options;
    waiting = new AbortController();
    const { signal } = waiting;
    const ends = AbortSignal.any([lifetime.signal, signal, ...(until ? [until] : [])]);
    const delay = policy.schedule(attempt, ends, hint);
    const watch = until && delay.delayMs >= LONG_WAIT_MS ? watchForBackend(ends) : null;
    await delay.elapsed.catch(() => {});
    watch?.dispose();
    waiting = null;
  };

  const watchForBackend = (signal: AbortSignal) =>
    timing.backendWatch.start(async () => {
      try {
        if (await backend.isReachable(signal)) tracker.noteAnswered();
      } catch (error) {
        if (!signal.aborted) log(`server transcript tail backend watch failed: ${errorMessage(error)}`);
      }
    }, signal);

  const waitOutFailure = async (failures: number) => {
    const returned = tracker.arm();
    await wait(timing.failureBackoff, failures, { until: returned.signal });
    returned.dispose();
    if (returned.signal.aborted && !lifetime.signal.aborted)
      log('server transcript tail: the backend returned; retrying now');
  };

  const noteFailure = (error: unknown, failures: number) => {
    if (error instanceof StreamStalledError) tracker.noteSilence();
    // What the host refuses says nothing about the backend.
    else if (!(error instanceof HostRefusedError)) tracker.noteFailure(error);
    log(`server transcript tail dropped (attempt ${failures}): ${errorMessage(error)}`);
    if (failures >= FAILURES_TO_FALL_BACK)
      deps.fallBack(`${failures} consecutive stream failures`, { isRecoverable: true });
  };

  const run = async () => {
    let failures = 0;
    /** Attempts in a row that met no failure and yet got no stream. */
    let refusals = 0;
    while (!lifetime.signal.aborted && deps.isNeeded()) {
      if (hasNetworkReturned) failures = 0;
      hasNetworkReturned = false;
      const outcome = await attempts.run(lifetime.signal, () => {
        failures = 0;
      });
      if (lifetime.signal.aborted) break;
      failures = outcome.kind === 'failed' ? failures + 1 : 0;
      refusals = outcome.kind === 'disabled' || outcome.kind === 'signed-out' ? refusals + 1 : 0;
      switch (outcome.kind) {
        case 'failed':
          noteFailure(outcome.error, failures);
          if (deps.isNeeded()) await waitOutFailure(failures);
          break;
        case 'disabled':
          deps.fallBack('gate off', { isRecoverable: false });
          // The backend's Bots can't fall back to the gateway.
          if (deps.isNeeded()) await wait(timing.failureBackoff, refusals);
          break;
        case 'signed-out':
          await wait(timing.failureBackoff, refusals);
          break;
        case 'network-return':
        case 'team-changed':
          await wait(timing.quickRetry, 1);
          break;
        case 'clean':
          await wait(timing.cleanEnd, 1, { hint: SHORTEST_PAUSE });
          break;
        default:
          unreachable(outcome);
      }
    }
    isRunning = false;
  };

  const start = () => {
    invariant(!isRunning, 'server transcript tail: started while a loop is running');
    isRunning = true;
    void run();
  };

  return {
    start,
    resume() {
      if (!isRunning && !lifetime.signal.aborted && deps.isNeeded()) start();
    },
    interrupt(as) {
      if (as === 'network-return') hasNetworkReturned = true;
      attempts.end(as);
      waiting?.abort();
    },
    dispose: () => lifetime.abort(),
  };
}
