import { exposuresPath } from '../../contracts/host/backendWire.ts';
import { AiMethods } from '../../proto/duzaziru/v1/ai_pb.js';
import { AnalyticsMethods } from '../../proto/duzaziru/v1/analytics_pb.js';
import { backendMethods } from '../backend/methods.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import { answerJson, readRecord, readText } from '../serving/loopback.ts';
import { takeTraceExport } from './traceExports.ts';

/** The backend's path for crash reports, as the app derives it from their address. */
const CRASH_REPORTS = '/crash-reports/api/1/envelope/';

/** Takes what the app reports about itself. The record of calls holds all of it, with the bearer that came with it. */
export const telemetryArea = (parts: CloudParts): CloudArea => ({
  methods: [
    backendMethods('AnalyticsService', AnalyticsMethods, {
      submitLogs: ({ logs }) => ({ logsProcessed: logs.length, logsDropped: 0 }),
      trackEvents: () => ({}),
      submitFeedback: () => ({}),
    }),
    backendMethods('AiService', AiMethods, {
      reportClientNumericMetrics: () => ({}),
      reportTambProcessMetrics: () => ({}),
    }),
  ],
  paths: {
    '/v1/traces': takeTraceExport(parts),
    async [exposuresPath](request, response, note) {
      note({ body: await readRecord(request) });
      answerJson(response, 200, {});
    },
    async [CRASH_REPORTS](request, response, note) {
      const envelope = await readText(request);
      note({ body: envelope.split('\n').filter(Boolean) });
      answerJson(response, 200, {});
    },
  },
});
