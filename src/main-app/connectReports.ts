import { installEdgeFailureLog, installEdgeFailureReporter } from '../foundation/errors/edgeFailures.ts';
import type { LogSink } from '../foundation/log/consoleLogSink.ts';
import {
  boundedTelemetryToken,
  brandedErrorClass,
  brandLiteralEnum,
} from '../foundation/log/telemetryValues.ts';
import { installPolicyStopReporter } from '../foundation/timing/stopReport.ts';
import { DESKTOP_REPORT_EVENTS, type DesktopReportBuffer } from '../main-core/desktopReports.ts';
import { POLICY_STOPPED_EVENT } from '../contracts/host/telemetry/events/clientHealth.ts';
import { DESKTOP_EDGE_FAILED_EVENT } from '../contracts/host/telemetry/events/desktop.ts';
import {
  ATTACHMENT_EDGE_FAILED_EVENT,
  IMAGE_EDGE_FAILED_EVENT,
  MCP_DESKTOP_EDGE_FAILED_EVENT,
} from '../contracts/host/telemetry/events/hostEdges.ts';
import { TELEMETRY_SINK_EDGE_FAILED_EVENT } from '../contracts/host/telemetry/events/telemetry.ts';
import { isKeyOf } from '../foundation/validate/records.ts';
import type { Telemetry } from './telemetry/telemetry.ts';

export interface ReportConnection {
  telemetry: Telemetry;
  desktopReports: DesktopReportBuffer;
  /** For developers, who would otherwise never see a failure that was handled. */
  log: LogSink | null;
}

/** The areas whose failures have an event of their own. */
const EDGE_EVENTS = {
  attachments: ATTACHMENT_EDGE_FAILED_EVENT,
  images: IMAGE_EDGE_FAILED_EVENT,
  mcp: MCP_DESKTOP_EDGE_FAILED_EVENT,
  'mcp-manager': MCP_DESKTOP_EDGE_FAILED_EVENT,
  telemetry: TELEMETRY_SINK_EDGE_FAILED_EVENT,
  'numeric-metrics': TELEMETRY_SINK_EDGE_FAILED_EVENT,
} as const;

/** Passes on what has been reported since the start, and all that follows. */
export function connectReports({ telemetry, desktopReports, log }: ReportConnection): void {
  // Telemetry itself checks which fields an event may have.
  desktopReports.attach((kind, level, fields: object) =>
    telemetry.record(DESKTOP_REPORT_EVENTS[kind], level, fields),
  );
  installEdgeFailureReporter((area, leg, errorClass) => {
    const failure = { leg: boundedTelemetryToken(leg), error_class: errorClass };
    if (isKeyOf(EDGE_EVENTS, area)) telemetry.record(EDGE_EVENTS[area], 'warn', failure);
    else
      telemetry.record(DESKTOP_EDGE_FAILED_EVENT, 'warn', { area: boundedTelemetryToken(area), ...failure });
  });
  installPolicyStopReporter(({ policyName, reason, errorClass }) =>
    telemetry.record(POLICY_STOPPED_EVENT, 'warn', {
      policy_name: boundedTelemetryToken(policyName),
      reason: brandLiteralEnum(reason),
      error_class: brandedErrorClass(errorClass),
    }),
  );
  installEdgeFailureLog(({ area, leg, errorClass, error }) =>
    log?.log(null, { timestamp: Date.now(), level: 'warn', message: `${area} ${leg}: ${errorClass}`, error }),
  );
}
