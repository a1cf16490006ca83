import { boundedTelemetryToken, brandLiteralEnum } from '../../foundation/log/telemetryValues.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { CrashReporter } from '../../main-core/crashReporter.ts';
import { rebuildLifecycleRecord, reconciliationRecord, sendRecord } from '../box/telemetry/boxRecords.ts';
import { BOX_REBUILD_STAGE_EVENT, BOX_RECREATE_VISIBLE_EVENT } from '../contract/telemetry/events/box.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import { plainFieldsOf } from './plainFields.ts';
import { CLIENT_FAILURE_EVENTS, ENGAGEMENT_EVENTS, REPORT_EVENTS } from './reportEvents.ts';
import type { Telemetry } from './telemetry.ts';

export interface ReportHandlerDeps {
  telemetry: Telemetry;
  crashReports: Pick<CrashReporter, 'setTag'>;
}

type Handlers<Events> = Pick<MainEdgeHandlers, keyof Events & keyof MainEdgeHandlers>;

/** Takes what the pages report. Each report has been checked on its way in, and telemetry checks its fields again. */
export function reportHandlers({ telemetry, crashReports }: ReportHandlerDeps) {
  const record = (event: Parameters<Telemetry['record']>[0], report: object) =>
    telemetry.record(event, 'info', plainFieldsOf(report));
  const handlersFor = <Events extends object>(
    events: Events,
    handle: (event: Events[keyof Events], report: object) => void,
  ) =>
    Object.fromEntries(
      Object.entries(events).map(([method, event]) => [
        method,
        async (report: object) => handle(event as Events[keyof Events], report),
      ]),
    ) as unknown as Handlers<Events>;

  return {
    ...handlersFor(REPORT_EVENTS, record),
    ...handlersFor(ENGAGEMENT_EVENTS, (eventOf, report) =>
      telemetry.track(
        (eventOf as (report: object) => Parameters<Telemetry['track']>[0])(report),
        plainFieldsOf(report),
      ),
    ),
    async reportClientFailure({ kind, ...failure }) {
      const { event, error, ...fields }: Record<string, unknown> = failure;
      record(CLIENT_FAILURE_EVENTS[kind], {
        ...fields,
        ...(isUnknownRecord(event) && event),
        ...(isUnknownRecord(error) && { errorCode: error.code, errno: error.errno }),
      });
    },
    reportRebuildLifecycle: async (report) => sendRecord(telemetry, rebuildLifecycleRecord(report)),
    reportReconciliation: async (report) => sendRecord(telemetry, reconciliationRecord(report)),
    reportBoxVisibility: async (report) =>
      record(
        report.phase === 'stage_transition' ? BOX_REBUILD_STAGE_EVENT : BOX_RECREATE_VISIBLE_EVENT,
        report,
      ),
    async reportSigninGate(report) {
      const { gate, stall, consult }: Partial<Record<'gate' | 'stall' | 'consult', string>> =
        report as object;
      telemetry.recordSignIn(stall || consult === 'failed' ? 'warn' : 'info', {
        phase: brandLiteralEnum('boot_gate'),
        gate: boundedTelemetryToken(gate),
        cause: boundedTelemetryToken(stall),
        outcome: boundedTelemetryToken(consult),
      });
    },
    noteSentryConversation: async ({ agentId }) => crashReports.setTag('conversation', agentId ?? ''),
  } satisfies Partial<MainEdgeHandlers>;
}
