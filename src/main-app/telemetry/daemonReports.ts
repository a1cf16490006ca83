import { type DaemonReport, takeDaemonReports } from '../../contracts/daemon/daemonReports.ts';
import { localExecStatePaths } from '../../contracts/daemon/stateFiles.ts';
import { boundedTelemetryToken, brandedId, brandLiteralEnum } from '../../foundation/log/telemetryValues.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { DesktopReportBuffer } from '../../main-core/desktopReports.ts';
import type { NumericMetricsBuffer } from './numericMetrics.ts';

export interface DaemonReportDeps {
  core: Pick<HostCore, 'crashReports' | 'desktopReports' | 'folders'>;
  machineId: string;
  metrics: Pick<NumericMetricsBuffer, 'report'>;
}

/** Passes on the reports that the daemon has left since the last time. */
export function passOnDaemonReports({ core, machineId, metrics }: DaemonReportDeps): void {
  const { crashReports, desktopReports, folders } = core;
  for (const report of takeDaemonReports(localExecStatePaths(folders.dataRoot).reportsPath))
    switch (report.kind) {
      case 'crash': {
        const { origin, release, errorName, stackLines } = report;
        const error = Object.assign(new Error(), {
          name: errorName,
          stack: [errorName, ...stackLines].join('\n'),
        });
        // The daemon outlives the app, and may be of an earlier version.
        crashReports.captureException(error, {
          tags: { process: 'daemon', origin, daemon_release: release },
        });
        break;
      }
      case 'watch-outage':
        reportRequestWatchOutage({ machineId, ...report }, desktopReports.reportDesktopLocalExecLifecycle);
        break;
      case 'metric':
        metrics.report(report.name, report.value);
    }
}

/** Longer than this, the user's Bots must have noticed. */
const WARNING_MS = 5 * 60_000;

type RequestWatchOutage = Omit<Extract<DaemonReport, { kind: 'watch-outage' }>, 'kind'> & {
  machineId: string;
};

export function reportRequestWatchOutage(
  { machineId, ends, ...outage }: RequestWatchOutage,
  report: DesktopReportBuffer['reportDesktopLocalExecLifecycle'],
): void {
  report(outage.durationMs >= WARNING_MS ? 'warn' : 'info', {
    phase: brandLiteralEnum('watch_outage'),
    machine_id: brandedId(machineId),
    outcome: outage.outcome && brandLiteralEnum(outage.outcome),
    started_by: outage.startedBy && brandLiteralEnum(outage.startedBy),
    start_cause: boundedTelemetryToken(outage.firstCause),
    last_cause: boundedTelemetryToken(outage.lastCause),
    outage_ms: outage.durationMs,
    outage_mono_ms: outage.monotonicMs,
    last_stream_ms: outage.lastStreamMs,
    attempts: outage.attempts,
    dial_ms: outage.dialMs,
    longest_dial_ms: outage.longestDialMs,
    channel_missing_ms: outage.channelMissingMs,
    lifetime_ends: ends.lifetime,
    stall_ends: ends.stall,
    silent_ends: ends.silent,
    network_change_ends: ends['network-change'],
    error_ends: ends.error,
    unauthorized_ends: ends.unauthorized,
    tick_late_max_ms: outage.tickLateMaxMs,
    tick_mono_late_max_ms: outage.tickMonotonicLateMaxMs,
    quiet_max_ms: outage.quietMaxMs,
    quiet_phase: outage.quietPhase && brandLiteralEnum(outage.quietPhase),
  });
}
