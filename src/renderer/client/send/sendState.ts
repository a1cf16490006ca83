import { isCommitted, type SendRecord } from './sendRecord.ts';

/** After this many attempts without an answer the user is told. The attempts go on. */
const RETRY_BUDGET = 5;

/** A prompt that waits for its turn or is being sent, until the box has it. */
export interface Outgoing {
  /**
   * `waiting`: there is no way out at the moment, or an earlier send of its Bot is ahead. `undelivered`: nobody can
   * tell whether the box has it. `parked`: asking again changes nothing either, so later sends go past it.
   */
  kind: 'under-way' | 'waiting' | 'undelivered' | 'parked';
  /** From then on the box is asked before it goes out again, and no refusal brings it back to the composer. */
  mayHaveArrived: boolean;
  /** Number of attempts in a row that got no answer. */
  failures: number;
  attemptedAtMs?: number;
  /** The user wants it back. It goes to its composer once it is certain that it hasn't arrived. */
  isUnwanted?: true;
}

/**
 * How a send stands. The journal moves it on by `stateAfter`, the transcript carries it, and `sendStatesByEntry.ts` says
 * what its rows make of it. What is stored of it is named at the end of this file.
 */
export type SendState =
  | Outgoing
  /** The box has it, and hasn't shown it yet. */
  | { kind: 'accepted' }
  /** The box had it, and doesn't show it. With `isResendWithheld` it still has it. */
  | { kind: 'missing'; isResendWithheld: boolean }
  /** The prompt has failed, and goes out again only when the user says so. */
  | { kind: 'failed'; atMs: number; failureCode?: string | undefined; isFromEarlierPage?: true };

type LineEvent =
  | { kind: 'attempted'; atMs: number }
  | { kind: 'held-back' | 'posted' | 'way-opened' | 'unwanted' }
  /** The attempt has left nothing with the box. Whether earlier ones have is as it was before. */
  | { kind: 'came-back'; mayHaveArrived: boolean }
  /** The attempt has ended without a result. */
  | { kind: 'unanswered' | 'undecidable' | 'upload-failed' };

export type SendEvent =
  | LineEvent
  | { kind: 'accepted' }
  | { kind: 'missed'; isResendWithheld: boolean }
  | { kind: 'refused'; atMs: number; failureCode: string }
  /** The user has sent the prompt again. */
  | { kind: 'resent'; atMs: number; mayHaveArrived: boolean };

export const newSend = (atMs: number): Outgoing => ({
  kind: 'under-way',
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
      return isOutgoing(state) ? outgoingAfter(state, event) : state;
  }
}

function outgoingAfter(state: Outgoing, event: LineEvent): Outgoing {
  const { kind, attemptedAtMs } = state;
  switch (event.kind) {
    case 'attempted':
      return {
        ...state,
        kind: isStuck(state) ? kind : 'under-way',
        attemptedAtMs: attemptedAtMs ?? event.atMs,
      };
    case 'held-back':
      return isStuck(state) ? state : { ...state, kind: 'waiting' };
    case 'way-opened':
      return kind === 'parked' ? { ...state, kind: 'undelivered' } : state;
    case 'posted':
      return { ...state, mayHaveArrived: true };
    case 'came-back':
      return { ...state, mayHaveArrived: event.mayHaveArrived };
    case 'unwanted':
      return { ...state, isUnwanted: true };
    default: {
      const failed = { ...state, failures: state.failures + 1 };
      if (!isBudgetSpent(failed) || event.kind === 'upload-failed') return failed;
      return { ...failed, kind: event.kind === 'undecidable' ? 'parked' : 'undelivered' };
    }
  }
}

export const isOutgoing = (state: SendState): state is Outgoing => 'failures' in state;

export const isBudgetSpent = (state: SendState): boolean =>
  isOutgoing(state) && state.failures >= RETRY_BUDGET;

/** What is under way or waits; what is parked has left the line. */
export const isInLine = (state: SendState): boolean => isOutgoing(state) && state.kind !== 'parked';

export const isUnwanted = (state: SendState): boolean => isOutgoing(state) && state.isUnwanted === true;

export const mayHaveArrived = (state: SendState): boolean => !isOutgoing(state) || state.mayHaveArrived;

/** Whether only the user can decide how the send goes on. */
export const isStuck = ({ kind }: SendState): boolean =>
  kind !== 'under-way' && kind !== 'waiting' && kind !== 'accepted';

type StoredState = Pick<
  SendRecord,
  'phase' | 'failedAtMs' | 'failureCode' | 'awaitingHostDecision' | 'isUnwanted'
>;

/** What the next page and other windows need to know. */
export const storedStateOf = (state: SendState): StoredState => ({
  phase: state.kind === 'accepted' || state.kind === 'missing' ? 'accepted-awaiting-echo' : 'queued',
  awaitingHostDecision: (state.kind !== 'failed' && isStuck(state)) || undefined,
  failedAtMs: state.kind === 'failed' ? state.atMs : undefined,
  failureCode: state.kind === 'failed' ? state.failureCode : undefined,
  isUnwanted: isUnwanted(state) || undefined,
});

/** For a record of an earlier page. That may have sent it in its last moment. */
export function restoredState(record: SendRecord): SendState {
  const { phase, failedAtMs, failureCode, awaitingHostDecision, queuedAtMs, isUnsent, isUnwanted } = record;
  if (failedAtMs !== undefined)
    return { kind: 'failed', atMs: failedAtMs, failureCode, isFromEarlierPage: true };
  if (phase === 'accepted-awaiting-echo')
    return awaitingHostDecision ? { kind: 'missing', isResendWithheld: false } : { kind: 'accepted' };
  const kind = queuedAtMs === undefined ? 'under-way' : 'waiting';
  return {
    kind: awaitingHostDecision ? 'undelivered' : kind,
    mayHaveArrived: !isUnsent && isCommitted(record),
    failures: 0,
    ...(isUnwanted && { isUnwanted }),
  };
}
