import { startCrashReports } from '../../main-core/crash-reports/startCrashReports.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import { PrivacyMode } from '../../proto/duzaziru/v1/account_pb.js';
import { readCurrentPrivacyMode } from '../accounts/backend/privacyMode.ts';
import type { LateSenders } from './lateSenders.ts';
import type { ReportingAccounts } from './reporting.ts';
import { passOnDaemonReports } from './daemonReports.ts';
import { createNumericMetrics } from './numericMetrics.ts';
import { startSenders } from './startSenders.ts';

const LAST_CRASH_REPORTS_MS = 1500;

export interface ReportingDeps extends ReportingAccounts {
  core: HostCore;
  senders: LateSenders;
}

/** Starts every way out. Each stops, or keeps what it has for the next start, within two seconds of a quit. */
export async function startReporting(deps: ReportingDeps): Promise<{ finish(): Promise<void> }> {
  const { core, access, admission } = deps;
  const senders = await startSenders(deps);
  deps.senders.attach(senders);
  const crashes = await startCrashReports(core, {
    mayKeepData: async () => (await readCurrentPrivacyMode(access)) !== PrivacyMode.NO_STORAGE,
  });
  const metrics = createNumericMetrics({
    access,
    platform: core.runtime.facts.platform,
    clock: core.clock,
  });
  const machineId = await core.getMachineId();
  const takeDaemonReports = () => passOnDaemonReports({ core, machineId, metrics });
  takeDaemonReports();

  const stop = admission.subscribe((status) => void crashes.sync(status));
  void admission.getStatus().then(async (status) => {
    await crashes.sync(status);
    if (status.kind === 'logged-in') await metrics.flush();
  });
  return {
    async finish() {
      stop();
      takeDaemonReports();
      await Promise.all([senders.finish(), crashes.finish(LAST_CRASH_REPORTS_MS)]);
    },
  };
}
