import type { Clock } from '../../../../foundation/clock.ts';
import type { Reports } from '../../telemetry/reports.ts';
import { createOpenMeasures, factsOf, type MeasuredSend, msSinceEnter } from './openMeasures.ts';

/** Measures the time from Enter to the box's yes or no. */
export function createSendAckMeasure(deps: { reports: Reports; clock: Clock; isOffline(): boolean }) {
  const { reports, clock } = deps;
  const end = (send: MeasuredSend | undefined, outcome: 'ok' | 'failed' | 'timeout') => {
    if (!send) return;
    const { enterEpochMs, traceparent, attachmentCount, commitOffsetMs, commitMs } = send;
    reports.reportSendAck({
      ...factsOf(send),
      outcome,
      ackMs: msSinceEnter(clock, send),
      enterEpochMs,
      traceparent,
      attachmentCount,
      commitOffsetMs,
      commitMs,
      ...(outcome === 'timeout' && { didReachDeadline: true, clientOnlineAtTimeout: !deps.isOffline() }),
    });
  };
  const open = createOpenMeasures({
    name: 'send-ack-measure',
    timeoutMs: 30_000,
    clock,
    onTimeout: (send) => end(send, 'timeout'),
  });
  return {
    begin: open.begin,
    noteCommit: open.noteCommit,
    end: (nonce: string, outcome: 'ok' | 'failed') => end(open.take(nonce), outcome),
    cancel: (nonce: string) => void open.take(nonce),
    reset: open.reset,
  };
}
