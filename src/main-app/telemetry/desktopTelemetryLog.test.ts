import { readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { type Clock, realClock } from '../../foundation/clock.ts';
import { brandLiteralEnum } from '../../foundation/log/telemetryValues.ts';
import { backendRefusal } from '../../local-cloud/serving/faults.ts';
import { createCrashReporter } from '../../main-core/crashReporter.ts';
import { readDesktopEnvironment } from '../../main-core/environment/desktopEnvironment.ts';
import { PrivacyMode } from '../../proto/duzaziru/v1/account_pb.js';
import { createAccountTracker } from '../accounts/accountTracker.ts';
import { dashboardClient } from '../accounts/account-data/dashboard.ts';
import { openAccountsBench } from '../accounts/testing/accountsBench.ts';
import { openDesktopTelemetryLog } from './desktopTelemetryLog.ts';
import { mayReportWithoutAccount } from './reportConsent.ts';

type Bench = Awaited<ReturnType<typeof openAccountsBench>>;
let bench: Bench;
beforeEach(async () => {
  bench = await openAccountsBench();
});
afterEach(() => bench.close());

/** As it quits, the app gives the service less time than a busy computer needs. */
const patientClock: Clock = {
  ...realClock,
  schedule: (delayMs, ...what) => realClock.schedule(delayMs * 50, ...what),
};

/** One start of the app, with the account that signs in or is still signed in. */
async function start(env: Record<string, string> = {}, { isKeyringLocked = false } = {}) {
  const { runtime } = createRuntimeDouble({});
  const accounts = bench.start();
  if ((await accounts.admission.getStatus()).kind !== 'logged-in') await accounts.auth.loginMivren();
  await accounts.admission.getStatus();
  const core = {
    clock: isKeyringLocked ? realClock : patientClock,
    crashReports: createCrashReporter({ log() {} }),
    runtime,
    folders: { userData: bench.folder, dataRoot: bench.folder, pages: bench.folder },
    environment: readDesktopEnvironment({ TAMB_BACKEND_URL: bench.cloud.addresses.backend, ...env }, runtime),
    getMachineId: async () => 'this-machine',
  };
  const unknown = {
    admission: { getStatus: () => new Promise<never>(() => {}) },
    tracker: createAccountTracker(),
  };
  const deps = { ...accounts, ...(isKeyringLocked && unknown), core };
  return { accounts, senders: await openDesktopTelemetryLog(deps) };
}

interface SentLog {
  message: string;
  metadata: Record<string, string>;
}

/** The entries received for an account, repeats included. */
async function received(account: string | undefined) {
  const calls = await bench.cloud.control.calls({ call: 'SubmitLogs' });
  return calls
    .filter((call) => call.account === account)
    .flatMap(({ body }) => (body as { logs: SentLog[] }).logs)
    .filter(({ message }) => message !== 'tamb.telemetry.dropped');
}
const spills = () => readdirSync(bench.folder).filter((name) => name.endsWith('-spill.json'));
const note = (leg: string) => ({ area: brandLiteralEnum('test'), leg: leg as never });

test('entries wait for the service, go out once in their account’s name, and leave no file', async () => {
  const { control } = bench.cloud;
  const first = await start();
  await control.setFault({ call: 'SubmitLogs', does: backendRefusal('unavailable') });
  first.senders.record('tamb.desktop.edge_failed', 'warn', note('offline'));
  await first.senders.finish();
  const spill = join(bench.folder, 'telemetry-spill.json');
  expect(statSync(spill).mode & 0o777).toBe(0o600);
  expect(readFileSync(spill, 'utf8')).not.toContain('ada@');
  await control.clearFaults();
  const refused = (await received('ada@example.test')).length;

  // This time the service takes the entry, and only its answer is lost.
  await control.setFault({ call: 'SubmitLogs', times: 1, does: { kind: 'lose-reply' } });
  await (await start()).senders.finish();
  await (await start()).senders.finish();

  const sent = (await received('ada@example.test')).slice(refused);
  expect(sent.map(({ metadata }) => metadata.leg)).toEqual(['offline', 'offline']);
  expect(new Set(sent.map(({ metadata }) => metadata.entry_id)).size).toBe(1);
  expect(spills()).toEqual([]);
});

test('what one account has left behind never goes out in another’s name', async () => {
  const { control } = bench.cloud;
  const { accounts, senders } = await start();
  await control.setFault({ call: 'SubmitLogs', does: backendRefusal('unavailable') });
  senders.record('tamb.desktop.edge_failed', 'warn', note('of-ada'));
  await senders.finish();
  await accounts.auth.logout();
  await control.clearFaults();

  bench.user.email = 'bob@example.test';
  const next = await start();
  next.senders.record('tamb.desktop.edge_failed', 'warn', note('of-bob'));
  await next.senders.finish();
  expect((await received('bob@example.test')).map(({ metadata }) => metadata.leg)).toEqual(['of-bob']);
  // Only the number of dropped entries is reported.
  const told = JSON.stringify(await control.calls({ call: 'SubmitLogs' }));
  expect(told).toContain('account_rotated');
});

test('entries that an account couldn’t send before its sign-out are sent once it is back', async () => {
  const { control } = bench.cloud;
  const { accounts, senders } = await start();
  await control.setFault({ call: 'SubmitLogs', does: backendRefusal('unavailable') });
  senders.record('tamb.desktop.edge_failed', 'warn', note('of-ada'));
  await accounts.auth.logout();
  await control.clearFaults();
  expect(await received('ada@example.test')).toEqual([]);
  await accounts.auth.loginMivren();
  await accounts.admission.getStatus();
  await senders.finish();
  expect((await received('ada@example.test')).map(({ metadata }) => metadata.leg)).toEqual(['of-ada']);
});

test('entries from a start that never learned who was signed in are sent by the next one', async () => {
  const locked = await start({}, { isKeyringLocked: true });
  locked.senders.record('tamb.desktop.edge_failed', 'warn', note('locked'));
  await locked.senders.finish();
  expect(await received('ada@example.test')).toEqual([]);
  await (await start()).senders.finish();
  expect((await received('ada@example.test')).map(({ metadata }) => metadata.leg)).toEqual(['locked']);
});

test('once the user forbids storage, nothing is sent, not even what waited from before', async () => {
  const { control } = bench.cloud;
  const { accounts, senders } = await start();
  await control.setFault({ call: 'SubmitLogs', does: backendRefusal('unavailable') });
  await control.setFault({ call: 'TrackEvents', does: backendRefusal('unavailable') });
  const report = (to: typeof senders) => {
    to.record('tamb.desktop.edge_failed', 'error', note('before'));
    to.recordSignIn('info', { phase: brandLiteralEnum('boot_gate') });
    to.track('tamb.bot_create.menu_opened', {});
  };
  report(senders);
  await senders.finish();
  expect(spills()).toHaveLength(2);
  await control.clearFaults();
  expect(await mayReportWithoutAccount(accounts)).toBe(true);
  await dashboardClient(accounts.access).setUserPrivacyMode({ privacyMode: PrivacyMode.NO_STORAGE });
  const sent = async () =>
    (await control.calls()).filter(({ call }) => ['SubmitLogs', 'TrackEvents'].includes(call)).length;
  const before = await sent();

  const next = await start();
  report(next.senders);
  await next.senders.finish();
  expect(await mayReportWithoutAccount(next.accounts)).toBe(false);
  expect(await sent()).toBe(before);
  expect(spills()).toEqual([]);
});

test('sign-ins are reported without an account, and usage only if analytics are on', async () => {
  const { senders } = await start({ TAMB_DISABLE_ANALYTICS: '1' });
  senders.recordSignIn('info', { phase: brandLiteralEnum('boot_gate') });
  senders.track('tamb.bot_create.menu_opened', {});
  await senders.finish();
  expect((await received(undefined)).map(({ message }) => message)).toEqual(['tamb.desktop.signin']);
  expect(await bench.cloud.control.calls({ call: 'TrackEvents' })).toEqual([]);
});
