import { transcriptReplicaKeyOf } from '../../../contracts/coordinator/gatewayWire.ts';
import type { ThreadId } from './transcriptKey.ts';
import type { TranscriptReports } from './transcriptReports.ts';
import { WAITING_EVENTS } from './window.ts';

export type ResyncSpans = ReturnType<typeof createResyncSpans>;

/** For telemetry: a span runs from the first read that is to cover a gap until the thread is in step again. */
export function createResyncSpans(id: ThreadId, { resyncHooks }: TranscriptReports) {
  const key = transcriptReplicaKeyOf(id);
  let span: { epoch: string | null; attempts: number; events: number } | null = null;
  return {
    noteCoveringRead(epoch: string | null) {
      if (!span) {
        span = { epoch, attempts: 0, events: 0 };
        resyncHooks?.onResyncBegin(key);
      }
      span.attempts++;
    },
    noteEvent() {
      if (span) span.events++;
    },
    end(outcome: 'covered' | 'superseded', epoch: string | null) {
      if (!span) return;
      const { attempts, events } = span;
      const epochChanged = span.epoch !== epoch;
      span = null;
      resyncHooks?.onResyncEnd(
        { outcome, attempts, bufferOverflowed: events > WAITING_EVENTS, epochChanged },
        key,
      );
    },
  };
}
