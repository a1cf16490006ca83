import { RENDER_STREAM_EVENT, RENDER_TTFR_EVENT } from '../../contracts/host/telemetry/events/rendering.ts';
import {
  REACTION_ACK_EVENT,
  SEND_ACK_EVENT,
  TURN_CLIENT_START_EVENT,
} from '../../contracts/host/telemetry/events/sending.ts';
import type { ReliabilityReports } from '../../main-core/reliability/reliabilityReports.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import { REPORT_EVENTS } from './reportEvents.ts';
import { hostTracer } from './tracing/hostTracer.ts';
import type { Telemetry } from './telemetry.ts';

/** Leaves out the fields that only place a send in its trace. */
const withoutSpanFacts = (report: object) => ({
  ...report,
  enterEpochMs: undefined,
  traceparent: undefined,
  commitOffsetMs: undefined,
  didReachDeadline: undefined,
});

type Record = (event: Parameters<Telemetry['record']>[0], report: object) => void;

/** The reports that hold more than their events, or name a field differently. */
export function sendMeasureHandlers(
  recordAs: (method: string) => Record,
  reliability: Pick<ReliabilityReports, 'report'>,
) {
  return {
    async reportSendAck(report) {
      recordAs('reportSendAck')(SEND_ACK_EVENT, withoutSpanFacts(report));
      hostTracer.recordSendAck(report);
    },
    async reportAgentLoad(report) {
      recordAs('reportAgentLoad')(REPORT_EVENTS.reportAgentLoad, report);
      const { outcome, durationMs } = report;
      reliability.report({ kind: 'agent_open', outcome, durationMs: Math.round(durationMs) });
    },
    reportTurnClientStart: async (report) =>
      recordAs('reportTurnClientStart')(TURN_CLIENT_START_EVENT, withoutSpanFacts(report)),
    async reportRenderTtfr({ ttfrMs, ...report }) {
      recordAs('reportRenderTtfr')(RENDER_TTFR_EVENT, { ...withoutSpanFacts(report), renderTtfrMs: ttfrMs });
      const { outcome } = report;
      reliability.report({ kind: 'reply_first_render', outcome, durationMs: Math.round(ttfrMs) });
    },
    async reportRenderStream({ maxGapMs, stalledMs, ...report }) {
      recordAs('reportRenderStream')(RENDER_STREAM_EVENT, {
        ...report,
        streamGapMaxMs: maxGapMs,
        streamStalledMs: stalledMs,
      });
      reliability.report({
        kind: 'reply_stream',
        result: report.outcome,
        streamMs: Math.round(report.streamMs),
        stalledMs: Math.round(stalledMs),
        maxGapMs: Math.round(maxGapMs),
      });
    },
    reportReactionAck: async (report) =>
      recordAs('reportReactionAck')(REACTION_ACK_EVENT, { ...report, emoji: undefined }),
  } satisfies Partial<MainEdgeHandlers>;
}
