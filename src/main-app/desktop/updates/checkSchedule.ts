import type { Clock, Handle } from '../../../foundation/clock.ts';
import { errorLogTag } from '../../../foundation/errors/errorText.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import type { UpdateCheckTrigger } from './records/updateReports.ts';

/** The start has enough to do. */
const FIRST_CHECK_DELAY_MS = 20_000;
/** Drawn anew each time, so that the feed isn't asked by everybody at once. */
const PERIOD_MS = { least: 30 * MINUTE_MS, spread: 10 * MINUTE_MS };

export interface CheckSchedule {
  start(): void;
  stop(): void;
  /** Runs the first check if it has waited for a staging to end. */
  runDeferred(): void;
}

/** When the app looks for updates by itself, and when it tries to restart into one. */
export function createCheckSchedule(deps: {
  clock: Clock;
  log(line: string): void;
  isStaging(): boolean;
  check(trigger: UpdateCheckTrigger): Promise<void>;
  /** Answers whether the app is about to restart. */
  relaunchWhenIdle(): Promise<boolean>;
}): CheckSchedule {
  const { clock, log, check } = deps;
  let first: Handle | null = null;
  let next: Handle | null = null;
  let isFirstDeferred = false;
  let isTicking = false;
  /** Changes with each start and stop, so that a tick notices that its run is over. */
  let run = {};

  const cancelNext = () => {
    next?.dispose();
    next = null;
  };
  const isAboutToRelaunch = async () => {
    try {
      return await deps.relaunchWhenIdle();
    } catch (error) {
      log(`auto-update-when-idle: idle probe failed: ${errorLogTag(error)}`);
      return false;
    }
  };
  const runPeriodicUpdateTick = async () => {
    const ownRun = run;
    if (await isAboutToRelaunch()) return cancelNext();
    if (run !== ownRun) return;
    await check('periodic').catch((error: unknown) =>
      log(`auto-update-when-idle: periodic check failed: ${errorLogTag(error)}`),
    );
    if (run === ownRun && (await isAboutToRelaunch())) cancelNext();
  };
  /** The next one is armed before the tick, which may hang. */
  const scheduleNextPeriodicCheck = () => {
    const delayMs = PERIOD_MS.least + Math.random() * PERIOD_MS.spread;
    next = createDelayPolicy({ name: 'tamb-update-periodic-check', delayMs, clock }).arm(() => {
      scheduleNextPeriodicCheck();
      if (isTicking) return;
      isTicking = true;
      void runPeriodicUpdateTick().finally(() => (isTicking = false));
    });
  };
  const runFirst = () => {
    first = null;
    isFirstDeferred = deps.isStaging();
    if (!isFirstDeferred) void check('startup');
  };

  const stop = () => {
    run = {};
    first?.dispose();
    first = null;
    isFirstDeferred = false;
    cancelNext();
  };
  return {
    start() {
      stop();
      const delay = { name: 'tamb-update-first-check', delayMs: FIRST_CHECK_DELAY_MS, clock };
      first = createDelayPolicy(delay).arm(runFirst);
      scheduleNextPeriodicCheck();
    },
    stop,
    runDeferred() {
      if (isFirstDeferred) runFirst();
    },
  };
}
