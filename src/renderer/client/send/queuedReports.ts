import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import type { OpenSend, Outbox } from './outbox.ts';
import { isOutgoing } from './sendState.ts';

export type QueuedSendReport = Extract<ArgsOf<'reportClientFailure'>, { kind: 'send_queued_flush' }>;

export const queuedEndings = {
  delivered: { outcome: 'delivered' },
  superseded: { outcome: 'superseded', cause: 'TAMB-E0405' },
  expired: { outcome: 'expired', cause: 'TAMB-E0406' },
  hostRejected: { outcome: 'flush_failed', cause: 'TAMB-E0402' },
  capabilityUnavailable: { outcome: 'flush_failed', cause: 'TAMB-E0403' },
  nonceMismatch: { outcome: 'flush_failed', cause: 'TAMB-E0404' },
} as const;

type QueuedEnding = (typeof queuedEndings)[keyof typeof queuedEndings];

export function endingOfRefusal(failureCode: string): QueuedEnding & { outcome: 'flush_failed' } {
  if (failureCode === failureCodes.nonceMismatch) return queuedEndings.nonceMismatch;
  const isOfOurSide = failureCode === failureCodes.unavailable || failureCode.startsWith('send/attachment-');
  return isOfOurSide ? queuedEndings.capabilityUnavailable : queuedEndings.hostRejected;
}

/**
 * Reports once how a prompt that had to wait has ended. Only one that was reported as given up may be reported again,
 * as delivered.
 */
export function reportQueuedEnding(outbox: Outbox, send: OpenSend, ending: QueuedEnding): void {
  const { record, state } = send;
  const { queuedAtMs, firstFlushAtMs = outbox.clock.now(), priorNonces } = record;
  const wasToldEarlier = state.kind === 'failed' && state.isFromEarlierPage;
  if (queuedAtMs === undefined || priorNonces.length > 0 || wasToldEarlier) return;
  if (send.reported && !(send.reported === 'expired' && ending.outcome === 'delivered')) return;
  send.reported = ending.outcome;
  const isWaiting = (other: OpenSend) =>
    other !== send && isOutgoing(other.state) && other.record.queuedAtMs !== undefined;
  outbox.onQueuedSendEnded({
    kind: 'send_queued_flush',
    ...ending,
    queuedMs: Math.max(0, Math.round(firstFlushAtMs - queuedAtMs)),
    queueDepth: [...outbox.sends.values()].filter(isWaiting).length,
  });
}
