import type { TranscriptThread } from './thread.ts';
import type { ResyncReport } from './transcriptReports.ts';
import { WAITING_EVENTS } from './window.ts';

/** A span runs from the first read that is to cover a gap until the thread is in step again. */
export function noteCoveringRead(thread: TranscriptThread): void {
  const { epoch } = thread.replica.view();
  thread.resyncSpan ??= { startedAtMs: thread.shared.clock.monotonicNow(), epoch, attempts: 0, events: 0 };
  thread.resyncSpan.attempts++;
}

export function endResyncSpan(thread: TranscriptThread, outcome: ResyncReport['outcome']): void {
  const { resyncSpan: span, shared } = thread;
  if (!span) return;
  thread.resyncSpan = null;
  shared.reports.onResyncEnded?.({
    outcome,
    attempts: span.attempts,
    durationMs: Math.round(shared.clock.monotonicNow() - span.startedAtMs),
    bufferOverflowed: span.events > WAITING_EVENTS,
    epochChanged: span.epoch !== thread.replica.view().epoch,
  });
}
