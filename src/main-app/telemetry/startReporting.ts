import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import { initCrashReporting } from '../../main-core/crash-reports/initCrashReporting.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { LateSenders } from './lateSenders.ts';
import type { ReportingAccounts } from './reporting.ts';
import { passOnDaemonReports } from './daemonReports.ts';
import { createNumericMetricsBuffer } from './numericMetrics.ts';
import { mayReportWithoutAccount } from './reportConsent.ts';
import type { OverlapMeter } from './overlapMeter.ts';
import { createTelemetry } from './telemetry.ts';
import { watchEventLoop } from './watchEventLoop.ts';
import { createWindowVisibilityTracker } from './windowVisibility.ts';
import { openDesktopTelemetryLog } from './desktopTelemetryLog.ts';

const LAST_CRASH_REPORTS_MS = 700;

export interface ReportingDeps extends ReportingAccounts {
  core: HostCore;
  senders: LateSenders;
  overlap: OverlapMeter;
}

/**
 * Starts everything that sends reports. Within two seconds of a quit, each sender stops or keeps what it has for the
 * next start.
 */
export async function startReporting(deps: ReportingDeps): Promise<{ finish(): Promise<void> }> {
  const { core, access, admission } = deps;
  const senders = await openDesktopTelemetryLog(deps);
  deps.senders.attach(senders);
  const crashes = await initCrashReporting(core, { mayLeave: () => mayReportWithoutAccount(deps) });
  const metrics = createNumericMetricsBuffer({
    access,
    platform: core.runtime.facts.platform,
    clock: core.clock,
  });
  // The next start reports what the daemon leaves from now on.
  passOnDaemonReports({ core, machineId: await core.getMachineId(), metrics });

  const { runtime, clock } = core;
  const visibility = createWindowVisibilityTracker({ windows: runtime.windows, power: runtime.system.power });
  const stopWatching = watchEventLoop({
    telemetry: createTelemetry({ senders: deps.senders }),
    visibility,
    overlap: deps.overlap,
    clock,
  });
  const follow = (status: AuthStatus) => {
    crashes.syncTambSentryAccount(status);
    if (status.kind === 'logged-in') void metrics.flush();
    // These metrics aren't the next account's.
    if (status.kind === 'logged-out') metrics.discard();
  };
  const stop = admission.subscribe(follow);
  void admission.getStatus().then(follow);
  return {
    async finish() {
      stop();
      stopWatching();
      visibility.dispose();
      await Promise.all([senders.finish(), crashes.finish(LAST_CRASH_REPORTS_MS)]);
    },
  };
}
