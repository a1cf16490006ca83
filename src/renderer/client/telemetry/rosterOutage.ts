import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { Reach } from '../box/reach.ts';

export interface RosterOutageState {
  outageActive: boolean;
  prevIsRetrying: boolean;
  /** By the wall clock. */
  lastReachedAtMs: number | null;
  manualRetryPending: boolean;
  consecutiveManualRetries: number;
  lastManualRetryFailureClass: string | null;
}

export interface RosterFacts {
  loadState: 'loading' | 'ready' | 'failed';
  isRetrying: boolean;
  errorClass: string;
  hasAskedForRetry: boolean;
  nowMs: number;
}

/** Whether the Bots can be reached, as a load state for the outage reports. */
export function outageLoadStateOf({
  listState,
  reach,
  hasBeenReached,
  isPassing,
}: {
  listState: RosterFacts['loadState'];
  reach: Reach;
  /** By this account, in this window. Until then, only the list itself can tell. */
  hasBeenReached: boolean;
  /** A line that broke a moment ago, a box that wakes or is built anew, a user without access. */
  isPassing: boolean;
}): RosterFacts['loadState'] {
  if (reach === 'reachable') return 'ready';
  if (!hasBeenReached && listState !== 'ready') return listState;
  const isAway = reach === 'offline' || reach === 'unreachable';
  return hasBeenReached && isAway && !isPassing ? 'failed' : 'loading';
}

export type OutageEvent = ArgsOf<'reportAgentsUnreachable'>;
export type RecoveryAction = ArgsOf<'reportRecoveryAction'>;

export const noOutage: RosterOutageState = {
  outageActive: false,
  prevIsRetrying: false,
  lastReachedAtMs: null,
  manualRetryPending: false,
  consecutiveManualRetries: 0,
  lastManualRetryFailureClass: null,
};

/** What became of the list of Bots since the last look, and what the user did about it. */
export function stepRosterOutage(
  before: RosterOutageState,
  { loadState, isRetrying, errorClass, hasAskedForRetry, nowMs }: RosterFacts,
): { state: RosterOutageState; events: OutageEvent[]; action: RecoveryAction | null } {
  const state = { ...before, prevIsRetrying: isRetrying };
  const events: OutageEvent[] = [];
  let action: RecoveryAction | null = null;
  const since = before.lastReachedAtMs !== null && {
    msSinceLastReachedMs: Math.max(0, nowMs - before.lastReachedAtMs),
  };
  const hasFailed = loadState === 'failed';

  if (hasFailed && !before.outageActive) {
    events.push({ phase: 'entered', isManual: false, errorClass, ...since });
    state.outageActive = true;
  }
  state.manualRetryPending ||= hasAskedForRetry;
  if (before.outageActive && loadState === 'ready') {
    events.push({ phase: 'recovered', isManual: false, ...since });
    Object.assign(state, {
      outageActive: false,
      consecutiveManualRetries: 0,
      lastManualRetryFailureClass: null,
    });
  }
  if (isRetrying && !before.prevIsRetrying && hasFailed) {
    const isManual = state.manualRetryPending;
    events.push({ phase: 'retry', isManual, errorClass, ...since });
    if (isManual) {
      const isSame = state.lastManualRetryFailureClass === errorClass;
      state.consecutiveManualRetries = isSame ? state.consecutiveManualRetries + 1 : 1;
      state.lastManualRetryFailureClass = errorClass;
      state.manualRetryPending = false;
      action = {
        action: 'retry',
        failureClass: errorClass,
        consecutiveIdentical: state.consecutiveManualRetries,
      };
    }
  }
  if (!isRetrying && before.prevIsRetrying) state.manualRetryPending = false;
  if (loadState === 'ready') state.lastReachedAtMs = nowMs;
  return { state, events, action };
}
