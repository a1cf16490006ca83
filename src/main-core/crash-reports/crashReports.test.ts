import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { realClock } from '../../foundation/clock.ts';
import { type LocalCloud, startLocalCloud } from '../../local-cloud/startLocalCloud.ts';
import { createCrashReporter } from '../crashReporter.ts';
import { readDesktopEnvironment } from '../environment/desktopEnvironment.ts';
import { scrubCrashEnvelope } from './scrubEnvelope.ts';
import { initCrashReporting, sendStartupFailure } from './initCrashReporting.ts';

const MARKER = 'Zanzibar';
const ada: AuthStatus = {
  kind: 'logged-in',
  authId: 'ada-1',
  email: `${MARKER}@example.test`,
  profileReady: true,
};

let cloud: LocalCloud;
let folder: string;
beforeEach(async () => {
  cloud = await startLocalCloud();
  folder = mkdtempSync(join(tmpdir(), 'crashes-'));
});
afterEach(async () => {
  await cloud.stop();
  rmSync(folder, { recursive: true });
});

/** One start of the app. Unless it is finished, it was killed. */
async function start({
  mayLeave = true,
  isOffline = false,
}: {
  mayLeave?: boolean | (() => boolean | undefined);
  isOffline?: boolean;
} = {}) {
  const core = coreOfStart();
  if (isOffline) core.fetch = () => Promise.reject(new TypeError('fetch failed'));
  const reporting = await initCrashReporting(core, {
    mayLeave: async () => (typeof mayLeave === 'function' ? mayLeave() : mayLeave),
  });
  return { crashReports: core.crashReports, reporting };
}
function coreOfStart() {
  const { runtime } = createRuntimeDouble({});
  const crashReports = createCrashReporter({ log() {} });
  const environment = readDesktopEnvironment({ TAMB_BACKEND_URL: cloud.addresses.backend }, runtime);
  return { clock: realClock, crashReports, environment, fetch, folders: { userData: folder }, runtime };
}
const queue = () => readdirSync(join(folder, 'crash-queue'));

type Item = Record<string, unknown> & { level?: string; status?: string };

/** The items of one type that have arrived, in any order. */
async function arrived(type: string): Promise<Item[]> {
  const calls = await cloud.control.calls({ call: '/crash-reports/api/1/envelope/' });
  return calls.flatMap(({ body }) => {
    const [, ...lines] = body as string[];
    return lines.flatMap((line, index) =>
      index % 2 === 0 && JSON.parse(line).type === type ? [JSON.parse(lines[index + 1] ?? '')] : [],
    );
  });
}

function failHere(message: string, cause: Error): Error {
  return new RangeError(message, { cause });
}

test('a report tells where the app failed, and nothing that a person wrote', async () => {
  const { crashReports, reporting } = await start();
  reporting.syncTambSentryAccount(ada);
  const cause = new TypeError(`no ${MARKER}`);
  cause.name = `sk-${MARKER}-12345`;
  const asStack = `\n    at ${MARKER} (/home/${MARKER}.js:1:2)`.repeat(2);
  const error = failHere(`${MARKER}${asStack}`, cause);
  crashReports.captureException(error, { tags: { area: 'test', title: `about ${MARKER}` } });
  crashReports.captureMessage(`lost ${MARKER}`, {
    attachments: [{ filename: 'notes.log', data: MARKER }],
  });
  await vi.waitFor(async () => expect(await arrived('event')).toHaveLength(2));

  const calls = JSON.stringify(await cloud.control.calls());
  expect(calls).not.toContain(MARKER);
  const [failure] = (await arrived('event')).filter(({ level }) => level === 'error');
  expect(failure).toMatchObject({
    tags: { area: 'test', title: '(removed)' },
    user: { id: 'ada-1' },
    exception: { values: [{ type: 'Error' }, { type: 'RangeError', value: '(removed)' }] },
  });
  const { values } = failure!.exception as { values: { stacktrace: { frames: object[] } }[] };
  expect(values[1]?.stacktrace.frames.at(-1)).toMatchObject({
    filename: 'crashReports.test.ts',
    function: 'failHere',
  });
  await reporting.finish(1000);
});

test('nothing is sent for a user who forbids storage, not even reports that waited until this was known', async () => {
  const { crashReports, reporting } = await start({ mayLeave: false });
  crashReports.captureException(new Error('the end'), { level: 'fatal' });
  await vi.waitFor(async () => expect(queue()).toHaveLength(2));
  reporting.syncTambSentryAccount(ada);
  await vi.waitFor(async () => expect(queue()).toEqual([]));
  crashReports.captureException(new Error('and another'), { level: 'fatal' });
  await reporting.finish(1000);
  expect(queue()).toEqual([]);
  expect(await cloud.control.calls()).toEqual([]);
});

test('reports that waited for one account’s permission aren’t sent for the next one', async () => {
  let mayLeave: boolean | undefined;
  const { crashReports, reporting } = await start({ mayLeave: () => mayLeave });
  reporting.syncTambSentryAccount(ada);
  crashReports.captureException(new Error('while nobody can tell'));
  await vi.waitFor(async () => expect(queue()).toHaveLength(2));
  mayLeave = true;
  reporting.syncTambSentryAccount({ kind: 'logged-out' });
  await vi.waitFor(async () => expect(queue()).toEqual([]));
  await reporting.finish(1000);
  expect(await arrived('event')).toEqual([]);
});

test('a failed start sends only its failure, and leaves the waiting reports alone', async () => {
  const offline = await start();
  await vi.waitFor(async () => expect(queue()).toHaveLength(1));
  await offline.reporting.finish(0);
  const waiting = queue();

  const core = coreOfStart();
  core.crashReports.captureException(new Error('daily life'), { tags: { leg: 'x' } });
  core.crashReports.captureException(new Error('the end'), { level: 'fatal', tags: { leg: 'x', area: 'y' } });
  sendStartupFailure(core);
  await vi.waitFor(async () => expect(await arrived('event')).toHaveLength(1));
  const [event] = await arrived('event');
  expect(event).toMatchObject({ exception: { values: [{ type: 'Error' }] }, tags: { leg: 'x' } });
  expect(event?.tags).not.toHaveProperty('area');
  expect(queue()).toEqual(waiting);
});

test('no report is lost when the app quits while the service hangs', async () => {
  await cloud.control.setFault({ call: '/crash-reports/api/1/envelope/', does: { kind: 'hold-reply' } });
  const { crashReports, reporting } = await start();
  reporting.syncTambSentryAccount({ kind: 'logged-out' });
  crashReports.captureException(new Error('late'));
  await reporting.finish(200);
  // The run's beginning and end, and the failure.
  expect(queue()).toHaveLength(3);
});

test('reports wait on disk for the network, and a killed run is reported once', async () => {
  const killed = await start({ isOffline: true });
  killed.reporting.syncTambSentryAccount({ kind: 'logged-out' });
  killed.crashReports.captureException(new Error('offline'));
  await vi.waitFor(async () => expect(queue()).toHaveLength(2));

  const next = await start();
  next.reporting.syncTambSentryAccount({ kind: 'logged-out' });
  await vi.waitFor(async () => expect(queue()).toEqual([]));
  await next.reporting.finish(1000);
  const last = await start();
  last.reporting.syncTambSentryAccount({ kind: 'logged-out' });
  await last.reporting.finish(1000);

  const statuses = (await arrived('session')).map(({ status }) => status);
  expect(statuses.filter((status) => status === 'crashed')).toHaveLength(1);
  const levels = (await arrived('event')).map(({ level }) => level);
  expect(levels).toHaveLength(2);
  expect(levels).toEqual(expect.arrayContaining(['error', 'fatal']));
});

test.each<[string, object, unknown, unknown]>([
  ['keeps the first hundred runs', { type: 'sessions' }, { aggregates: Array(150).fill({ exited: 1 }) }, 100],
  ['drops what it doesn’t know', { type: 'replay_event' }, { url: MARKER }, null],
  ['keeps a text that was cleaned', { type: 'attachment', filename: 'a.sanitized.log' }, 'log', 'log'],
])('the scrubber %s', (_name, header, payload, expected) => {
  const kept = scrubCrashEnvelope([header as Record<string, unknown>, payload], 'scrubbed');
  const of = kept?.[1] as { aggregates?: unknown[] } | undefined;
  expect(of?.aggregates?.length ?? of ?? null).toEqual(expected);
});
