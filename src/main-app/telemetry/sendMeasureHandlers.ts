import { RENDER_STREAM_EVENT, RENDER_TTFR_EVENT } from '../../contracts/host/telemetry/events/rendering.ts';
import {
  REACTION_ACK_EVENT,
  SEND_ACK_EVENT,
  TURN_CLIENT_START_EVENT,
} from '../../contracts/host/telemetry/events/sending.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import type { Telemetry } from './telemetry.ts';

// LATER(telemetry): these place a send's spans in its trace.
const withoutSpanFacts = (report: object) => ({
  ...report,
  enterEpochMs: undefined,
  traceparent: undefined,
  commitOffsetMs: undefined,
  didReachDeadline: undefined,
});

type Record = (event: Parameters<Telemetry['record']>[0], report: object) => void;

/** The reports that hold more than their events, or name a field differently. */
export function sendMeasureHandlers(recordAs: (method: string) => Record) {
  return {
    reportSendAck: async (report) => recordAs('reportSendAck')(SEND_ACK_EVENT, withoutSpanFacts(report)),
    reportTurnClientStart: async (report) =>
      recordAs('reportTurnClientStart')(TURN_CLIENT_START_EVENT, withoutSpanFacts(report)),
    reportRenderTtfr: async ({ ttfrMs, ...report }) =>
      recordAs('reportRenderTtfr')(RENDER_TTFR_EVENT, { ...withoutSpanFacts(report), renderTtfrMs: ttfrMs }),
    reportRenderStream: async ({ maxGapMs, stalledMs, ...report }) =>
      recordAs('reportRenderStream')(RENDER_STREAM_EVENT, {
        ...report,
        streamGapMaxMs: maxGapMs,
        streamStalledMs: stalledMs,
      }),
    reportReactionAck: async (report) =>
      recordAs('reportReactionAck')(REACTION_ACK_EVENT, { ...report, emoji: undefined }),
  } satisfies Partial<MainEdgeHandlers>;
}
