import { join } from 'node:path';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { HostCore } from '../hostCore.ts';
import { type AccountBinding, createAccountBinding } from './accountBinding.ts';
import { createCrashClient } from './crashClient.ts';
import { openOfflineQueue } from './offlineQueue.ts';
import { crashEnvironmentOf, releaseOf } from './release.ts';
import { beginSession } from './sessionRecord.ts';

export type CrashReportingCore = Pick<
  HostCore,
  'clock' | 'crashReports' | 'environment' | 'fetch' | 'runtime'
> & { folders: Pick<HostCore['folders'], 'userData'> };

export interface CrashReporting extends AccountBinding {
  /** Sends what can still go within the time. The rest waits on disk, as far as it got there. */
  finish(timeoutMs: number): Promise<void>;
}

/** Lets the host's crash reports out, and tells of a last run that was cut off. */
export async function initCrashReporting(
  core: CrashReportingCore,
  { mayKeepData }: { mayKeepData(): Promise<boolean> },
): Promise<CrashReporting> {
  const { clock, crashReports, environment, fetch, folders, runtime } = core;
  const { facts } = runtime;
  const queue = openOfflineQueue(join(folders.userData, 'crash-queue'), clock.now);
  const binding = createAccountBinding({
    setUser: (user) => crashClient.setUser(user),
    mayKeepData,
    purgeQueue: queue.purge,
  });
  const crashClient = createCrashClient({
    backendUrl: environment.backend.backendUrl,
    environment: crashEnvironmentOf(environment.variant),
    facts,
    fetch,
    queue,
    mode: binding.mode,
    clock,
  });
  crashReports.attach(crashClient);
  const session = await beginSession({
    path: join(folders.userData, 'crash-session.json'),
    client: crashClient.client,
    release: releaseOf(facts.appVersion),
    onCutOff: () =>
      crashReports.captureMessage('the last run was cut off', { level: 'fatal', tags: { process: 'host' } }),
  });
  return {
    ...binding,
    syncTambSentryAccount: (status) =>
      binding
        .syncTambSentryAccount(status)
        .catch((error: unknown) => reportDesktopEdgeFailure('crash-reports', 'account', error)),
    async finish(timeoutMs) {
      await session.end();
      await crashClient.client.flush(timeoutMs);
    },
  };
}

/** For a start that failed before there was anybody to ask. */
export async function sendStartupFailure(core: CrashReportingCore): Promise<void> {
  const reports = await initCrashReporting(core, { mayKeepData: async () => false });
  reports.giveUp();
}
