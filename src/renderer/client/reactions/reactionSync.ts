import { unreachable } from '../../../foundation/errors/unreachable.ts';
import {
  type Marks,
  type ReactionSyncEvent,
  type ReactionSyncState,
  type ReactionTransition,
  type ReactionValue,
  shownValueOf,
  type Tracked,
} from './reactionState.ts';

// One person's reaction to one entry, between page and server. The server toggles, so a send is right only from a
// known value: one is in flight at a time, and after one whose effect is unknown, the next waits for a report or read.
//
//   none → sending → awaiting-echo → none
//            ↓ fail        ↓ no echo
//       rolled-back → (tap) holding → none, or sending

type EventOf<Kind> = ReactionSyncEvent & { kind: Kind };
type StateOf<Name> = Extract<ReactionSyncState, { state: Name }>;

const HOLD_LIMIT_MS = 15_000;

const settled: ReactionTransition = { next: null, isForeign: false };
const stay = (next: ReactionSyncState | null): ReactionTransition => ({ next, isForeign: false });
const trackedOf = ({ reactor, sessionId, echoes, produced }: Tracked): Tracked => ({
  reactor,
  sessionId,
  echoes,
  produced,
});
const including = (values: readonly ReactionValue[], value: ReactionValue) => [
  ...new Set([...values, value]),
];

export function reduceReactionSync(
  state: ReactionSyncState | null,
  event: ReactionSyncEvent,
): ReactionTransition {
  switch (event.kind) {
    case 'tap':
      return tap(state, event);
    case 'ack':
    case 'fail':
      if (state?.state !== 'sending' || state.send.id !== event.sendId) return stay(state);
      // Its echo is proof, whatever has become of the reply.
      return event.kind === 'fail' && isEchoDue(state) ? fail(state, event.marks) : acknowledge(state, event);
    case 'report':
      return state ? report(state, event) : { next: null, isForeign: true };
    case 'read':
      return state ? read(state, event) : settled;
    case 'expire':
      return state ? expire(state, event) : settled;
    default:
      return unreachable(event);
  }
}

function startSend(
  tracked: Tracked,
  desired: ReactionValue,
  confirmed: ReactionValue,
  id: number,
): ReactionTransition {
  const emoji = desired ?? confirmed;
  if (desired === confirmed || emoji === null) return settled;
  const send = { id, expected: desired, confirmed };
  const next: ReactionSyncState = {
    ...trackedOf(tracked),
    echoes: [...tracked.echoes, send],
    produced: including(tracked.produced, desired),
    state: 'sending',
    desired,
    send,
  };
  return { ...stay(next), send: { id, emoji } };
}

const rereading = (next: ReactionSyncState, sendId: number): ReactionTransition => ({
  ...stay(next),
  resync: true,
  wait: { kind: 'reread', sendId },
});

const hold = (tracked: Tracked, held: Omit<StateOf<'holding'>, keyof Tracked | 'state'>) =>
  rereading({ ...trackedOf(tracked), state: 'holding', ...held }, held.awaited);

function tap(state: ReactionSyncState | null, event: EventOf<'tap'>): ReactionTransition {
  const { emoji, server, reactor, sessionId, sendId, marks } = event;
  const desired = (state ? shownValueOf(state) : server) === emoji ? null : emoji;
  if (!state)
    return startSend({ reactor, sessionId, echoes: [], produced: [server] }, desired, server, sendId);
  const tracked = { reactor, sessionId, echoes: state.echoes, produced: including(state.produced, desired) };
  const owed = { intent: desired, isOwed: true, heldSince: marks };
  switch (state.state) {
    case 'sending':
      return stay({ ...state, ...tracked, desired });
    case 'awaiting-echo':
      return startSend(tracked, desired, state.value, sendId);
    case 'holding':
      return hold(tracked, { ...owed, awaited: state.awaited });
    case 'rolled-back':
      return hold(tracked, { ...owed, awaited: state.failed.id });
    default:
      return unreachable(state);
  }
}

const isEchoDue = ({ echoes, send }: StateOf<'sending'>) => echoes.some(({ id }) => id === send.id);

function acknowledge(
  state: StateOf<'sending'>,
  { nextSendId, marks }: EventOf<'ack' | 'fail'>,
): ReactionTransition {
  const { desired, latest = state.send.expected } = state;
  const { id, expected } = state.send;
  if (desired !== expected) {
    // Since the echo, another device of the same person has changed the reaction: a toggle from here could undo it.
    if (!isEchoDue(state) && latest !== expected)
      return hold(state, { intent: desired, isOwed: true, awaited: id, heldSince: marks });
    return startSend(state, desired, expected, nextSendId);
  }
  if (!isEchoDue(state)) return settled;
  const next: ReactionSyncState = { ...trackedOf(state), state: 'awaiting-echo', value: expected, acked: id };
  return { ...stay(next), wait: { kind: 'echo', sendId: id } };
}

/** Perhaps only the reply was lost. To repeat the send would then take the reaction away again. */
function fail(state: StateOf<'sending'>, marks: Marks): ReactionTransition {
  const { send, desired, latest = send.confirmed } = state;
  if (desired !== send.expected)
    return hold(state, { intent: desired, isOwed: true, awaited: send.id, heldSince: marks });
  return rereading(
    { ...trackedOf(state), state: 'rolled-back', value: latest, failed: send, failedAt: marks },
    send.id,
  );
}

const release = (state: StateOf<'holding'>, server: ReactionValue, nextSendId: number) =>
  state.isOwed ? startSend({ ...state, echoes: [] }, state.intent, server, nextSendId) : settled;

function report(
  state: ReactionSyncState,
  { server, arrival, nextSendId }: EventOf<'report'>,
): ReactionTransition {
  // Updates come in order, so an echo also ends the wait for those before it.
  const at = state.echoes.findIndex(({ expected }) => expected === server);
  const echoed = state.echoes[at]?.id;
  const echoes = state.echoes.slice(at + 1);
  switch (state.state) {
    case 'sending':
      if (echoed !== undefined)
        return stay({ ...state, echoes, ...(echoed === state.send.id && { latest: undefined }) });
      // Before the echo, a value that this client has had may be the late report of an earlier send.
      return stay(isEchoDue(state) && state.produced.includes(server) ? state : { ...state, latest: server });
    case 'awaiting-echo':
      return echoed === state.acked ? settled : stay({ ...state, echoes });
    case 'rolled-back':
      return echoed === state.failed.id ? settled : stay({ ...state, echoes });
    case 'holding':
      if (echoed !== state.awaited && arrival - state.heldSince.nowMs <= HOLD_LIMIT_MS)
        return stay({ ...state, echoes });
      return release(state, server, nextSendId);
    default:
      return unreachable(state);
  }
}

function read(
  state: ReactionSyncState,
  { server, readSequence, nextSendId }: EventOf<'read'>,
): ReactionTransition {
  if (state.state === 'holding' && readSequence > state.heldSince.readSequence)
    return release(state, server, nextSendId);
  if (state.state === 'rolled-back' && readSequence > state.failedAt.readSequence) return settled;
  const isLastEcho = state.state === 'awaiting-echo' && state.echoes.length === 1 && server === state.value;
  return isLastEcho ? settled : stay(state);
}

function expire(state: ReactionSyncState, { sendId, marks }: EventOf<'expire'>): ReactionTransition {
  if (state.state === 'awaiting-echo' && state.acked === sendId)
    return hold(state, { intent: state.value, isOwed: false, awaited: sendId, heldSince: marks });
  if (state.state === 'holding' && state.awaited === sendId)
    return marks.nowMs - state.heldSince.nowMs < HOLD_LIMIT_MS ? rereading(state, sendId) : settled;
  return state.state === 'rolled-back' && state.failed.id === sendId ? settled : stay(state);
}
