import {
  boundedTelemetryToken,
  brandedIdList,
  brandLiteralEnum,
} from '../../foundation/log/telemetryValues.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { CrashReporter } from '../../main-core/crashReporter.ts';
import { rebuildLifecycleRecord, reconciliationRecord, sendRecord } from '../box/telemetry/boxRecords.ts';
import type { ArgsOf } from '../../contracts/host/mainEdge.ts';
import { ANALYTICS_EVENT_CATALOG } from '../../contracts/host/telemetry/events/analytics.ts';
import { voiceCallTelemetry } from '../../contracts/host/telemetry/reports/voiceCall.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import { plainFieldsOf } from './plainFields.ts';
import { CLIENT_FAILURE_EVENTS, ENGAGEMENT_EVENTS, REPORT_EVENTS } from './reportEvents.ts';
import { sendMeasureHandlers } from './sendMeasureHandlers.ts';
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
    ...sendMeasureHandlers(record),
    ...handlersFor(ENGAGEMENT_EVENTS, (eventOf, report) => {
      const event = (eventOf as (report: object) => Parameters<Telemetry['track']>[0])(report);
      const { action, failure, ...fields }: Record<string, unknown> = { ...report };
      // Most events are named after the action, and don't repeat it.
      if ('action' in ANALYTICS_EVENT_CATALOG[event]) fields.action = action;
      if (failure !== undefined) fields.reason = failure;
      if (event === 'tamb.desktop.referral_page_viewed') fields.eligible = fields.reason !== 'ineligible';
      telemetry.track(event, plainFieldsOf(fields));
    }),
    // The service reads the fields of this one as the pages name them.
    reportTrainingOptIn: async ({ kind, ...fields }) =>
      telemetry.track(ENGAGEMENT_EVENTS.reportTrainingOptIn({ kind }), plainFieldsOf(fields, String)),
    async reportClientFailure({ kind, ...failure }) {
      const { event, error, ...fields }: Record<string, unknown> = failure;
      // It names a person.
      delete fields.accountSlot;
      record(CLIENT_FAILURE_EVENTS[kind], {
        ...fields,
        // What the speech service called a fault stays here, unless it is a name that we know.
        ...(kind === 'voice_call' ? voiceCallTelemetry(event) : isUnknownRecord(event) && event),
        ...(isUnknownRecord(error) && { errorCode: error.code, errno: error.errno }),
      });
    },
    reportMarketplaceSearch: async ({ pluginIds, ...search }) =>
      record(REPORT_EVENTS.reportMarketplaceSearch, { ...search, pluginIds: brandedIdList(pluginIds) }),
    reportRebuildLifecycle: async (report) => sendRecord(telemetry, rebuildLifecycleRecord(report)),
    reportReconciliation: async (report) => sendRecord(telemetry, reconciliationRecord(report)),
    reportSigninGate: async (report) => recordSignInGate(telemetry, report),
    noteSentryConversation: async ({ agentId }) => crashReports.setTag('conversation', agentId ?? ''),
  } satisfies Partial<MainEdgeHandlers>;
}

/** Where a page began, what kept it from beginning, or how the account answered when it was asked. */
function recordSignInGate(telemetry: Telemetry, report: ArgsOf<'reportSigninGate'>): void {
  if ('gate' in report) {
    telemetry.recordSignIn('info', {
      phase: brandLiteralEnum('boot_gate'),
      gate: boundedTelemetryToken(report.gate),
    });
  } else if ('stall' in report) {
    const { stall, signedIn } = report;
    telemetry.recordSignIn('warn', {
      phase: brandLiteralEnum('boot_gate_stalled'),
      cause: boundedTelemetryToken(stall),
      outcome: boundedTelemetryToken(signedIn === null ? 'unknown' : signedIn ? 'signed_in' : 'signed_out'),
    });
  } else {
    telemetry.recordSignIn(report.consult === 'answered' ? 'info' : 'warn', {
      phase: brandLiteralEnum('account_consult'),
      outcome: boundedTelemetryToken(report.consult),
    });
  }
}
