import { transcriptReplicaKeyOf } from '../../../contracts/coordinator/gatewayWire.ts';
import type { TranscriptThread } from './thread.ts';
import { WAITING_EVENTS } from './window.ts';

/** A span runs from the first read that is to cover a gap until the thread is in step again. */
export function noteCoveringRead(thread: TranscriptThread): void {
  if (!thread.resyncSpan) {
    thread.resyncSpan = { epoch: thread.replica.view().epoch, attempts: 0, events: 0 };
    thread.shared.reports.resyncHooks?.onResyncBegin(transcriptReplicaKeyOf(thread.id));
  }
  thread.resyncSpan.attempts++;
}

export function endResyncSpan(thread: TranscriptThread, outcome: 'covered' | 'superseded'): void {
  const { resyncSpan: span, shared } = thread;
  if (!span) return;
  thread.resyncSpan = null;
  shared.reports.resyncHooks?.onResyncEnd(
    {
      outcome,
      attempts: span.attempts,
      bufferOverflowed: span.events > WAITING_EVENTS,
      epochChanged: span.epoch !== thread.replica.view().epoch,
    },
    transcriptReplicaKeyOf(thread.id),
  );
}
