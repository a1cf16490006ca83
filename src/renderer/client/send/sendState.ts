import { isCommitted, type SendRecord } from './sendRecord.ts';

/** After so many attempts without an answer the user is told. The attempts go on. */
const RETRY_BUDGET = 5;

/** A prompt that waits for its turn or is being sent, until the box has it. */
export interface Outgoing {
  kind: 'outgoing';
  /**
   * `waiting`: there is no way out at the moment, or an earlier send of its Bot is ahead. `undelivered`: nobody can
   * tell whether the box has it. `parked`: asking again changes nothing either, so later sends go past it.
   */
  standing: 'under-way' | 'waiting' | 'undelivered' | 'parked';
  /** From then on the box is asked before it goes out again, and no refusal brings it back to the composer. */
  mayHaveArrived: boolean;
  /** Number of attempts in a row that got no answer. */
  failures: number;
  attemptedAtMs?: number;
}

/** How a send stands. */
export type SendState =
  | Outgoing
  /** The box has it, and hasn't shown it yet. */
  | { kind: 'accepted' }
  /** The box had it, and doesn't show it. With `isResendWithheld` it still has it. */
  | { kind: 'missing'; isResendWithheld: boolean }
  /** The prompt has failed, and goes out again only when the user says so. */
  | { kind: 'failed'; atMs: number; failureCode?: string | undefined; isFromEarlierPage?: true };

export type SendEvent =
  | { kind: 'attempted'; atMs: number }
  | { kind: 'held-back' | 'posted' | 'way-opened' | 'accepted' }
  /** How an attempt ended that told nothing. */
  | { kind: 'unanswered' | 'undecidable' | 'upload-failed' }
  | { kind: 'missed'; isResendWithheld: boolean }
  | { kind: 'refused'; atMs: number; failureCode: string }
  /** The user has sent the prompt again. */
  | { kind: 'resent'; atMs: number; mayHaveArrived: boolean };

export const newSend = (atMs: number): Outgoing => ({
  kind: 'outgoing',
  standing: 'under-way',
  mayHaveArrived: false,
  failures: 0,
  attemptedAtMs: atMs,
});

export function stateAfter(state: SendState, event: SendEvent): SendState {
  switch (event.kind) {
    case 'accepted':
      return { kind: 'accepted' };
    case 'refused':
      return { kind: 'failed', atMs: event.atMs, failureCode: event.failureCode };
    case 'missed':
      return { kind: 'missing', isResendWithheld: event.isResendWithheld };
    case 'resent':
      return {
        ...newSend(event.atMs),
        mayHaveArrived: event.mayHaveArrived,
        // The user is watching: one attempt without an answer, and the row says so again.
        failures: RETRY_BUDGET - 1,
      };
    default:
      return state.kind === 'outgoing' ? outgoingAfter(state, event) : state;
  }
}

type LineEvent = Exclude<SendEvent, { kind: 'accepted' | 'refused' | 'missed' | 'resent' }>;

function outgoingAfter(state: Outgoing, event: LineEvent): Outgoing {
  const { standing, attemptedAtMs } = state;
  const isUndelivered = standing === 'undelivered' || standing === 'parked';
  switch (event.kind) {
    case 'attempted':
      return {
        ...state,
        standing: isUndelivered ? standing : 'under-way',
        attemptedAtMs: attemptedAtMs ?? event.atMs,
      };
    case 'held-back':
      return isUndelivered ? state : { ...state, standing: 'waiting' };
    case 'way-opened':
      return standing === 'parked' ? { ...state, standing: 'undelivered' } : state;
    case 'posted':
      return { ...state, mayHaveArrived: true };
    default: {
      const failed = { ...state, failures: state.failures + 1 };
      if (!isBudgetSpent(failed) || event.kind === 'upload-failed') return failed;
      return { ...failed, standing: event.kind === 'undecidable' ? 'parked' : 'undelivered' };
    }
  }
}

export const standingOf = (state: SendState): Outgoing['standing'] | null =>
  state.kind === 'outgoing' ? state.standing : null;

export const isBudgetSpent = (state: SendState): boolean =>
  state.kind === 'outgoing' && state.failures >= RETRY_BUDGET;

/** What is under way or waits; what is parked has left the line. */
export const isInLine = (state: SendState): boolean =>
  state.kind === 'outgoing' && state.standing !== 'parked';

export const mayHaveArrived = (state: SendState): boolean =>
  state.kind !== 'outgoing' || state.mayHaveArrived;

/** Whether only the user can decide how the send goes on. */
export const isStuck = (state: SendState): boolean =>
  state.kind === 'outgoing'
    ? state.standing === 'undelivered' || state.standing === 'parked'
    : state.kind !== 'accepted';

type StoredState = Pick<SendRecord, 'phase' | 'failedAtMs' | 'failureCode' | 'awaitingHostDecision'>;

/** What the next page needs to know. */
export const storedStateOf = (state: SendState): StoredState => ({
  phase: state.kind === 'accepted' || state.kind === 'missing' ? 'accepted-awaiting-echo' : 'queued',
  awaitingHostDecision: (state.kind !== 'failed' && isStuck(state)) || undefined,
  failedAtMs: state.kind === 'failed' ? state.atMs : undefined,
  failureCode: state.kind === 'failed' ? state.failureCode : undefined,
});

/** For a record of an earlier page. That may have sent it in its last moment. */
export function restoredState(record: SendRecord): SendState {
  const { phase, failedAtMs, failureCode, awaitingHostDecision, queuedAtMs, isUnsent } = record;
  if (failedAtMs !== undefined)
    return { kind: 'failed', atMs: failedAtMs, failureCode, isFromEarlierPage: true };
  if (phase === 'accepted-awaiting-echo')
    return awaitingHostDecision ? { kind: 'missing', isResendWithheld: false } : { kind: 'accepted' };
  const standing = queuedAtMs === undefined ? 'under-way' : 'waiting';
  return {
    kind: 'outgoing',
    standing: awaitingHostDecision ? 'undelivered' : standing,
    mayHaveArrived: !isUnsent && isCommitted(record),
    failures: 0,
  };
}
