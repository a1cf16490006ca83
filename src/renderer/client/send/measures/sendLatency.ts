import type { Clock } from '../../../../foundation/clock.ts';
import { DAY_MS } from '../../../../foundation/timing/durations.ts';
import type { Reports } from '../../telemetry/reports.ts';
import { createOpenMeasures, msSinceEnter } from './openMeasures.ts';

/** Measures how long a prompt was on its way, also when it waited for a connection or for its files. */
export function createSendLatencyMeasure({ reports, clock }: { reports: Reports; clock: Clock }) {
  const open = createOpenMeasures({
    name: 'send-latency-measure',
    timeoutMs: DAY_MS,
    clock,
    onTimeout() {},
  });
  return {
    begin: open.begin,
    noteCommit: open.noteCommit,
    end(nonce: string) {
      const send = open.take(nonce);
      if (!send) return;
      const { agentId, isFork, attachmentCount, commitMs, traceId, spanId } = send;
      reports.reportSendLatency({
        durationMs: msSinceEnter(clock, send),
        commitMs,
        attachmentCount,
        isFork,
        traceId,
        spanId,
        conversationId: agentId,
      });
    },
    cancel: (nonce: string) => void open.take(nonce),
    reset: open.reset,
  };
}
