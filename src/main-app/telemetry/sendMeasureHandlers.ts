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

/** The reports that hold more than their events, or name a field differently. */
export function sendMeasureHandlers(
  record: (event: Parameters<Telemetry['record']>[0], report: object) => void,
) {
  return {
    reportSendAck: async (report) => record(SEND_ACK_EVENT, withoutSpanFacts(report)),
    reportTurnClientStart: async (report) => record(TURN_CLIENT_START_EVENT, withoutSpanFacts(report)),
    reportRenderTtfr: async ({ ttfrMs, ...report }) =>
      record(RENDER_TTFR_EVENT, { ...withoutSpanFacts(report), renderTtfrMs: ttfrMs }),
    reportRenderStream: async ({ maxGapMs, stalledMs, ...report }) =>
      record(RENDER_STREAM_EVENT, { ...report, streamGapMaxMs: maxGapMs, streamStalledMs: stalledMs }),
    reportReactionAck: async (report) => record(REACTION_ACK_EVENT, { ...report, emoji: undefined }),
  } satisfies Partial<MainEdgeHandlers>;
}
