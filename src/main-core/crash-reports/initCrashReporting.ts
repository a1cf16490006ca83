import { join } from 'node:path';
import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { HostCore } from '../hostCore.ts';
import { REPORT_FILES } from '../reportFiles.ts';
import { type CrashClientOptions, createCrashClient } from './crashClient.ts';
import { openOfflineQueue } from './offlineQueue.ts';
import { crashEnvironmentOf, releaseOf } from './release.ts';
import { beginSession } from './sessionRecord.ts';

export type CrashReportingCore = Pick<
  HostCore,
  'clock' | 'crashReports' | 'environment' | 'fetch' | 'runtime'
> & { folders: Pick<HostCore['folders'], 'userData'> };

export interface CrashReporting {
  /** Reports from now on are this account's. Until the first call they wait, since they may not be allowed to leave. */
  syncTambSentryAccount(status: AuthStatus): void;
  /** Sends what can still go within the time. The rest waits on disk. */
  finish(timeoutMs: number): Promise<void>;
}

/** Starts sending the host's crash reports, and reports the last run if it was cut off. */
export async function initCrashReporting(
  core: CrashReportingCore,
  {
    mayLeave,
  }: {
    /** Whether the signed-in user lets reports leave. Undefined while that can't be told. */
    mayLeave(): Promise<boolean | undefined>;
  },
): Promise<CrashReporting> {
  const { crashReports, folders, runtime } = core;
  let user: string | null | undefined;
  const queue = queueOf(core);
  const client = openClient(core, {
    queue,
    mode: 'scrubbed',
    mayLeave: async () => (user === undefined ? undefined : mayLeave()),
  });
  crashReports.attach(client);
  const session = await beginSession({
    path: join(folders.userData, REPORT_FILES.running),
    client: client.client,
    release: releaseOf(runtime.facts.appVersion),
    onCutOff: () =>
      crashReports.captureMessage('the last run was cut off', { level: 'fatal', tags: { process: 'host' } }),
  });
  return {
    syncTambSentryAccount(status) {
      if (status.kind === 'logging-in') return;
      const id = (status.kind === 'logged-in' && status.authId) || null;
      if (id === user) return;
      // Waiting reports belong to the previous account, and nobody else can say whether they may leave.
      if (user)
        queue.purge().catch((error: unknown) => reportDesktopEdgeFailure('telemetry', 'forget', error));
      user = id;
      client.setUser(id === null ? null : { id });
      client.retry();
    },
    async finish(timeoutMs) {
      await session.end();
      await client.finish(timeoutMs);
    },
  };
}

/** For a start that failed before there was anybody to ask: only the fact of the failure leaves. */
export function sendStartupFailure(core: CrashReportingCore): void {
  // Reports that were already waiting may hold more, so they go on waiting.
  const queue = { ...queueOf(core), shift: async () => undefined };
  core.crashReports.attach(openClient(core, { queue, mode: 'fatal-metadata', mayLeave: async () => true }));
}

const queueOf = ({ clock, folders }: CrashReportingCore) =>
  openOfflineQueue(join(folders.userData, REPORT_FILES.crashes), clock.now);

const openClient = (
  { clock, environment, fetch, runtime: { facts } }: CrashReportingCore,
  options: Pick<CrashClientOptions, 'queue' | 'mode' | 'mayLeave'>,
) =>
  createCrashClient({
    ...options,
    backendUrl: environment.backend.backendUrl,
    environment: crashEnvironmentOf(environment.variant),
    facts,
    fetch,
    clock,
  });
