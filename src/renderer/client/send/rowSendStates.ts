import type { OptimisticSend } from '../transcript/optimisticSends.ts';

/** How an entry of the user's own stands that the box hasn't repeated yet. */
export type EntrySendState = { nonce: string } & (
  | { kind: 'queued'; isActionOwner: boolean; isCancelRefused?: true }
  | { kind: 'pending'; isActionOwner: boolean; sentWhileOfflineAtMs?: number; sendingSinceMs?: number }
  | { kind: 'failed'; isActionOwner: boolean; sentWhileOfflineAtMs?: number }
  | { kind: 'accepted'; sentWhileOfflineAtMs?: number; isUndelivered?: true; isResendWithheld?: true }
);

export type SendStates = ReadonlyMap<string, EntrySendState>;

export const noSendStates: SendStates = new Map();

/** By entry id. Of all sends on their way only the latest says since when, counted from the oldest attempt. */
export function sendStatesOf(sends: readonly OptimisticSend[]): SendStates {
  const attempted = sends.filter((send) => send.status === 'pending' && send.attemptedAtMs !== undefined);
  const sendingSinceMs = Math.min(...attempted.map(({ attemptedAtMs = Infinity }) => attemptedAtMs));
  const states = new Map<string, EntrySendState>();
  for (const send of sends)
    for (const [index, { id }] of send.entries.entries()) {
      const isLast = index === send.entries.length - 1;
      const state = stateOf(send, isLast);
      if (state?.kind === 'pending' && isLast && send === attempted.at(-1))
        states.set(id, { ...state, sendingSinceMs });
      else if (state) states.set(id, state);
    }
  return states.size === 0 ? noSendStates : states;
}

function stateOf(send: OptimisticSend, isLast: boolean): EntrySendState | null {
  const { nonce, status: kind, queuedAtMs, isUndelivered, isResendWithheld } = send;
  if (kind === 'queued')
    return { nonce, kind, isActionOwner: isLast, ...(send.isCancelRefused && { isCancelRefused: true }) };
  const offline = isLast && queuedAtMs !== undefined && { sentWhileOfflineAtMs: queuedAtMs };
  if (kind !== 'accepted') return { nonce, ...offline, kind, isActionOwner: isLast };
  if (!isLast || !(offline || isUndelivered)) return null;
  return {
    nonce,
    ...offline,
    kind,
    ...(isUndelivered && { isUndelivered, ...(isResendWithheld && { isResendWithheld }) }),
  };
}
