import { createDeadlineSlot, type DeadlineSlot } from '../deadlineSlot.ts';
import type { ScrollerEnvironment } from '../environment.ts';
import type { NavigationOutcome, NavigationSettlement, SmoothNavigation } from './navigationState.ts';

type Complete = (navigationId: number, outcome: NavigationOutcome, settlement: NavigationSettlement) => void;

/** Puts the view on the target of a smooth navigation that takes too long. */
export class NavigationWatchdog {
  readonly #env: ScrollerEnvironment;
  readonly #complete: Complete;
  readonly #deadline: DeadlineSlot;
  #running: { navigationId: number; timeoutMs: number } | undefined;

  constructor(env: ScrollerEnvironment, complete: Complete) {
    this.#env = env;
    this.#complete = complete;
    this.#deadline = createDeadlineSlot(env);
  }

  schedule(state: SmoothNavigation, timeoutMs = state.watchdogDeadlineMs - state.startedAtMs): void {
    const { navigationId } = state;
    this.#running = { navigationId, timeoutMs };
    this.#deadline.arm(state.watchdogDeadlineMs - this.#env.now(), () => {
      this.#running = undefined;
      this.#complete(navigationId, { kind: 'watchdog-expired' }, { kind: 'semantic-target' });
    });
  }

  /** Starts the timeout anew; never shortens it. */
  extend(state: SmoothNavigation): SmoothNavigation {
    const timeoutMs = this.#running?.timeoutMs ?? state.watchdogDeadlineMs - state.startedAtMs;
    const watchdogDeadlineMs = this.#env.now() + timeoutMs;
    if (watchdogDeadlineMs <= state.watchdogDeadlineMs) return state;
    const extended = { ...state, watchdogDeadlineMs };
    this.schedule(extended, timeoutMs);
    return extended;
  }

  cancel(navigationId?: number): void {
    if (navigationId !== undefined && navigationId !== this.#running?.navigationId) return;
    this.#running = undefined;
    this.#deadline.cancel();
  }
}
