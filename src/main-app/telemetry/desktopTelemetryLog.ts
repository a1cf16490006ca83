import { randomUUID } from 'node:crypto';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import {
  DESKTOP_SESSION_EVENT,
  DESKTOP_SIGNIN_EVENT,
} from '../../contracts/host/telemetry/events/desktop.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import { logFields } from '../../foundation/log/logFields.ts';
import {
  boundedTelemetryToken,
  brandedOrInvalidId,
  brandedVersion,
  brandLiteralEnum,
} from '../../foundation/log/telemetryValues.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import { REPORT_FILES } from '../../main-core/reportFiles.ts';
import type { AccountAdmission } from '../accounts/accountAdmission.ts';
import type { AccountTracker } from '../accounts/accountTracker.ts';
import { backendAccessForScope } from '../accounts/backend/accountClients.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import type { BackendClientDeps } from '../accounts/backend/backendClient.ts';
import { type AccountLane, createAccountLane } from './accountLane.ts';
import { analyticsClient, buildAnalyticsEvent, buildLogEntry } from './analyticsClient.ts';
import { launchId } from './launchId.ts';
import { mayReport, sendIfAllowed } from './reportConsent.ts';
import {
  createStructuredLogShipper,
  type StructuredLogShipperOptions,
} from './shipping/structuredLogShipper.ts';
import { openSpillFile } from './shipping/spillFile.ts';
import type { AdmittedFields, Senders } from './telemetry.ts';

export interface DesktopTelemetryLogDeps {
  core: Pick<HostCore, 'clock' | 'crashReports' | 'environment' | 'folders' | 'getMachineId' | 'runtime'>;
  access: BackendAccess;
  admission: Pick<AccountAdmission, 'getStatus'>;
  tracker: Pick<AccountTracker, 'current' | 'follow'>;
}

/** Long enough for a service that answers. A quit waits for no other. */
const LAST_FLUSH_MS = 700;

export interface DesktopTelemetryLog extends Senders {
  /** Sends what can still go, and keeps the rest for the next start. */
  finish(): Promise<void>;
}

/** Three ways out: in the account's name, without a name, and in that of a session that may just have ended. */
export async function openDesktopTelemetryLog({
  core,
  access,
  admission,
  tracker,
}: DesktopTelemetryLogDeps): Promise<DesktopTelemetryLog> {
  const { clock, environment, folders, runtime } = core;
  const platform = platformTags(runtime.facts, environment.backend.clientVersion, await core.getMachineId());
  const lastFlush = createDeadlinePolicy({ name: 'telemetry-last-flush', timeoutMs: LAST_FLUSH_MS, clock });
  /** The log can't tell of this itself: it would write it into the same file. */
  const reportSpillFailure = (operation: string, error: unknown) => {
    if (failedSpills.has(operation)) return;
    failedSpills.add(operation);
    const tags = { leg: `telemetry-spill-${operation}`, reason: errorLogTag(error) };
    core.crashReports.captureMessage('the telemetry spill file fails', { level: 'warn', tags });
  };
  const failedSpills = new Set<string>();
  const laneOf = (
    file: string,
    shipper: Omit<StructuredLogShipperOptions, 'submit' | 'clock'>,
    submitAs: SubmitAs,
  ) =>
    createAccountLane({
      file: openSpillFile({
        path: join(folders.userData, file),
        now: clock.now,
        reportFailure: reportSpillFailure,
      }),
      createShipper: ({ scope, ...kept }) =>
        createStructuredLogShipper({
          ...shipper,
          ...kept,
          submit: ifAllowed(submitAs, backendAccessForScope(access, scope)),
          clock,
        }),
      lastFlush,
      now: clock.now,
    });

  const log = laneOf(
    REPORT_FILES.log,
    {
      name: 'tamb-desktop-structured-log',
      tags: { ...platform, launch_id: brandedOrInvalidId(launchId) },
      tellsOfLosses: true,
    },
    submitLogs,
  );
  const analytics: AccountLane | null = environment.analyticsOptedOut
    ? null
    : laneOf(REPORT_FILES.analytics, { name: 'tamb-desktop-analytics', tags: {} }, trackEvents);
  const submitSignIns = submitLogs({ ...access, authMode: 'anonymous' });
  if (!analytics) await rm(join(folders.userData, REPORT_FILES.analytics), { force: true });
  const signIns = createStructuredLogShipper({
    name: 'tamb-desktop-signin',
    tags: platform,
    submit: (entries, signal) =>
      tracker.current()
        ? sendIfAllowed(mayReport(access), () => submitSignIns(entries, signal))
        : submitSignIns(entries, signal),
    clock,
  });

  const sessionDeadline = createDeadlinePolicy({ name: 'tamb-desktop-session', timeoutMs: 10_000, clock });
  const lanes = [log, ...(analytics ? [analytics] : [])];
  const stop = tracker.follow((account) => {
    for (const lane of lanes) lane.setAccountSlot(account?.scope ?? null);
  });
  // A locked keyring can keep this open for long.
  const settled = admission.getStatus();

  return {
    record: (event, level, fields, atMs) => log.add(level, event, fields, atMs),
    recordSignIn: (level, fields, atMs) => signIns.enqueue(level, DESKTOP_SIGNIN_EVENT, fields, atMs),
    track(event, properties, atMs) {
      if (environment.analyticsDebug) console.info('analytics', event, properties);
      analytics?.add('info', event, properties, atMs);
    },
    recordSession(level, fields, { accessToken, onSettled }, atMs = clock.now()) {
      const entry = {
        id: randomUUID(),
        level,
        event: DESKTOP_SESSION_EVENT,
        fields: { ...platform, ...fields },
        timestampMs: atMs,
      };
      const asSession = {
        ...access,
        getAccessToken: async () => accessToken,
        // The account may have left, and its team with it.
        getTeamId: () => access.getTeamId().catch(() => undefined),
        onUnauthenticatedResponse() {},
      };
      sessionDeadline
        .run((signal) => ifAllowed(submitLogs, asSession)([entry], signal))
        .catch((error: unknown) => reportDesktopEdgeFailure('telemetry', 'session-event', error))
        .finally(onSettled);
    },
    async finish() {
      await lastFlush.run(() => settled).catch(() => {});
      stop();
      await Promise.all([
        ...lanes.map((lane) => lane.finish()),
        lastFlush.run(signIns.flushNow).catch(() => {}),
      ]);
      signIns.abandon();
    },
  };
}

type SubmitAs = (access: BackendClientDeps) => StructuredLogShipperOptions['submit'];

/** Entries that may not leave count as processed, so that nothing about them is left to report. */
const ifAllowed =
  (submitAs: SubmitAs, access: BackendClientDeps): StructuredLogShipperOptions['submit'] =>
  async (entries, signal) =>
    (await sendIfAllowed(mayReport(access), () => submitAs(access)(entries, signal))) ?? {
      logsProcessed: entries.length,
      logsDropped: 0,
    };

const submitLogs: SubmitAs = (access) => (entries, signal) =>
  analyticsClient(access).submitLogs({ logs: entries.map(buildLogEntry) }, { signal });

const trackEvents: SubmitAs = (access) => async (entries, signal) => {
  await analyticsClient(access).trackEvents({ events: entries.map(buildAnalyticsEvent) }, { signal });
  return undefined;
};

const platformTags = (
  { appVersion, arch, platform }: HostCore['runtime']['facts'],
  clientVersion: string,
  machineId: string,
): AdmittedFields =>
  logFields({
    client: brandLiteralEnum('tamb'),
    client_surface: brandLiteralEnum('desktop'),
    'client.type': brandLiteralEnum('tamb'),
    'client.machine_id': brandedOrInvalidId(machineId),
    client_version: brandedVersion(clientVersion),
    app_version: brandedVersion(appVersion) ?? brandLiteralEnum('unknown'),
    arch: boundedTelemetryToken(arch),
    platform: brandLiteralEnum(platform),
  });
