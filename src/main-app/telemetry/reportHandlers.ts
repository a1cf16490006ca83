import {
  boundedTelemetryToken,
  brandedIdList,
  brandLiteralEnum,
} from '../../foundation/log/telemetryValues.ts';
import { isLoopbackHostname } from '../../foundation/validate/webUrl.ts';
import type { CrashReporter } from '../../main-core/crashReporter.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import { rebuildLifecycleRecord, reconciliationRecord, sendRecord } from '../box/telemetry/boxRecords.ts';
import type { ArgsOf } from '../../contracts/host/mainEdge.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import { dispatchClientReport } from './dispatchClientReport.ts';
import { ENGAGEMENTS } from './engagementEvents.ts';
import { capturePageFailure } from './pageFailure.ts';
import { plainFieldsOf } from './plainFields.ts';
import { REPORT_EVENTS } from './reportEvents.ts';
import { levelOfReport } from './reportLevels.ts';
import { sendMeasureHandlers } from './sendMeasureHandlers.ts';
import type { Telemetry } from './telemetry.ts';
import { formatVoiceCallConnectTags } from './voiceCallConnectTags.ts';

export interface ReportHandlerDeps {
  core: Pick<HostCore, 'reliability'>;
  telemetry: Telemetry;
  readVncToken(): { tokenSeeded: boolean; tokenSource: string };
  crashReports: Pick<CrashReporter, 'captureException' | 'captureMessage' | 'setTag'>;
}

type Handlers<Events> = Pick<MainEdgeHandlers, keyof Events & keyof MainEdgeHandlers>;

/** Takes what the pages report. Each report has been checked on its way in, and telemetry checks its fields again. */
export function reportHandlers({ core, telemetry, crashReports, readVncToken }: ReportHandlerDeps) {
  const recordAs = (method: string) => (event: Parameters<Telemetry['record']>[0], report: object) =>
    telemetry.record(event, levelOfReport(method, report), plainFieldsOf(report));
  const handlersFor = <Table extends object>(
    table: Table,
    handle: (entry: Table[keyof Table], report: object, method: string) => void,
  ) =>
    Object.fromEntries(
      Object.entries(table).map(([method, entry]) => [
        method,
        async (report: object) => handle(entry as Table[keyof Table], report, method),
      ]),
    ) as unknown as Handlers<Table>;

  return {
    ...handlersFor(REPORT_EVENTS, (event, report, method) => recordAs(method)(event, report)),
    ...sendMeasureHandlers(recordAs, core.reliability),
    ...handlersFor(ENGAGEMENTS, (engagementsOf, report) => {
      for (const [event, properties] of engagementsOf(report as never)) telemetry.track(event, properties);
    }),
    async reportClientFailure(failure) {
      if (failure.kind === 'voice_call_connect')
        for (const [name, value] of Object.entries(formatVoiceCallConnectTags(failure)))
          crashReports.setTag(`voice_call.${name}`, value);
      const { event, level, metadata } = dispatchClientReport(failure);
      telemetry.record(event, level, metadata);
    },
    async reportVncSession({ vncHost, display, ...session }) {
      const host = vncHost === undefined ? undefined : isLoopbackHostname(vncHost) ? 'loopback' : 'remote';
      recordAs('reportVncSession')(REPORT_EVENTS.reportVncSession, {
        ...session,
        ...readVncToken(),
        vncHost: host,
        display: display === undefined || /^:?\d{1,3}$/.test(display) ? display : 'other',
      });
    },
    reportMarketplaceSearch: async ({ pluginIds, ...search }) =>
      recordAs('reportMarketplaceSearch')(REPORT_EVENTS.reportMarketplaceSearch, {
        ...search,
        pluginIds: brandedIdList(pluginIds),
      }),
    reportRebuildLifecycle: async (report) => sendRecord(telemetry, rebuildLifecycleRecord(report)),
    reportReconciliation: async (report) => sendRecord(telemetry, reconciliationRecord(report)),
    reportSigninGate: async (report) => recordSignInGate(telemetry, report),
    reportPageFailure: async (failure) => capturePageFailure(crashReports, failure),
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
