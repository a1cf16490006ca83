import type { OptimisticSend } from '../transcript/optimisticSends.ts';
import { isUnwanted } from './sendState.ts';

/** What a row says of the user's own entry that the box hasn't repeated yet. */
export type RowSendState = {
  nonce: string;
  /** The Bot was at work when the user sent it. */
  isAgentRunningAtSendStart?: true;
} & (
  | { kind: 'under-way'; sentWhileOfflineAtMs?: number; sendingSinceMs?: number }
  | { kind: 'waiting'; isUnwanted: boolean }
  | { kind: 'undelivered'; isResendWithheld: boolean }
  | { kind: 'accepted'; sentWhileOfflineAtMs: number }
  | { kind: 'failed'; sentWhileOfflineAtMs?: number }
  /** An earlier entry of a send. It looks like the last one, which speaks for all. */
  | { kind: 'part'; isFailed: boolean }
);

/** By entry id. What isn't there looks as if it had arrived. */
export type SendStates = ReadonlyMap<string, RowSendState>;

export const noSendStates: SendStates = new Map();

const attemptedAtMsOf = ({ state }: OptimisticSend) =>
  state.kind === 'under-way' ? state.attemptedAtMs : undefined;

/** Of all sends that are under way, only the latest has `sendingSinceMs`, counted from the oldest attempt. */
export function sendStatesOf(sends: readonly OptimisticSend[]): SendStates {
  const attempted = sends.filter((send) => attemptedAtMsOf(send) !== undefined);
  const sendingSinceMs = Math.min(...attempted.map((send) => attemptedAtMsOf(send) ?? Infinity));
  const states = new Map<string, RowSendState>();
  for (const send of sends) {
    const met = send.isAgentRunningAtSendStart && { isAgentRunningAtSendStart: true as const };
    const state = stateOf(send);
    const isLatest = state?.kind === 'under-way' && send === attempted.at(-1);
    const last = isLatest ? { ...state, sendingSinceMs } : state;
    const part = partOf(send);
    for (const [index, { id }] of send.entries.entries()) {
      const own = index === send.entries.length - 1 ? last : part;
      if (own) states.set(id, met ? { ...own, ...met } : own);
    }
  }
  return states.size === 0 ? noSendStates : states;
}

function stateOf({ nonce, state, queuedAtMs }: OptimisticSend): RowSendState | null {
  const offline = queuedAtMs !== undefined && { sentWhileOfflineAtMs: queuedAtMs };
  switch (state.kind) {
    case 'under-way':
    case 'failed':
      return { nonce, kind: state.kind, ...offline };
    case 'waiting':
      return { nonce, kind: 'waiting', isUnwanted: isUnwanted(state) };
    case 'undelivered':
    case 'parked':
      return { nonce, kind: 'undelivered', isResendWithheld: false };
    case 'missing':
      return { nonce, kind: 'undelivered', isResendWithheld: state.isResendWithheld };
    case 'accepted':
      return offline ? { nonce, kind: 'accepted', ...offline } : null;
  }
}

function partOf({ nonce, state: { kind } }: OptimisticSend): RowSendState | null {
  const isInFlight = kind === 'under-way' || kind === 'waiting';
  return isInFlight || kind === 'failed' ? { nonce, kind: 'part', isFailed: !isInFlight } : null;
}
