import { cpSync, mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { root } from '../scripts/build/root.ts';
import { CODE_CACHE_FOLDER } from '../src/contracts/boot/stages.ts';
import type { UpdateHabits } from '../src/local-cloud/updates/habits.ts';
import { attachToPage } from './harness/attachToPage.ts';
import { chatWindow } from './harness/chatWindow.ts';
import { askHost } from './harness/hostCalls.ts';
import { buildForTests } from './harness/installation.ts';
import { journey } from './harness/journey.ts';
import { until } from './harness/until.ts';

const folder = mkdtempSync(join(tmpdir(), 'updated-app-'));
afterAll(() => rmSync(folder, { recursive: true }));
const appImage = join(folder, 'Orvo.AppImage');
writeFileSync(appImage, '#!/bin/sh\n', { mode: 0o755 });

const app = journey({
  world: {},
  signedIn: true,
  // Makes the app believe that it is an AppImage: its file, and the folder with its program.
  env: { APPIMAGE: appImage, APPDIR: dirname(dirname(process.execPath)) },
});

/** The same build under a later version, started by one file. */
async function packNextVersion(version: string): Promise<string> {
  const next = join(folder, version);
  mkdirSync(next);
  const build = await buildForTests();
  // Apps that run meanwhile rewrite their compiled code there.
  const filter = (path: string) => path !== join(build, CODE_CACHE_FOLDER);
  cpSync(build, join(next, 'app'), { recursive: true, filter });
  symlinkSync(join(root, 'node_modules'), join(next, 'node_modules'));
  writeFileSync(join(next, 'package.json'), JSON.stringify({ version }));
  const file = join(folder, `${version}.AppImage`);
  const start = `exec '${process.execPath}' '${join(next, 'app/host/boot.js')}' "$@"`;
  writeFileSync(file, `#!/bin/sh\n${start}\n${'#'.repeat(1024 * 1024)}\n`);
  return file;
}

/** The result of the first check that sees this offer. One that the app began by itself may have asked before. */
async function checkFor(updates: UpdateHabits) {
  const { control } = app.cloud;
  const countAsked = async () => (await control.calls({ call: '/updates/latest' })).length;
  await control.setHabits({ updates });
  const askedBefore = await countAsked();
  let status = await askHost(app.page, 'checkForUpdates');
  if ((await countAsked()) === askedBefore) status = await askHost(app.page, 'checkForUpdates');
  return status;
}

test('an update file with a wrong digest is discarded, and a good one waits for a restart', async () => {
  const file = await packNextVersion('2.0.0');
  expect(await checkFor({ version: '2.0.0', file, digest: 'wrong' })).toMatchObject({
    state: { type: 'idle', lastCheck: { result: 'error' } },
  });
  expect(await checkFor({ version: '2.0.0', file, cuts: 1 })).toMatchObject({
    state: { type: 'ready', version: '2.0.0' },
  });
});

test('an update waits for a call to end; then the app restarts in the new version, and reports it', async () => {
  const restart = () => askHost(app.page, 'quitAndInstallUpdate', { expectedVersion: '2.0.0' });
  const call = (isLive: boolean) => askHost(app.page, 'noteVoiceCall', { callId: 'call', isLive });
  await call(true);
  expect(await restart()).toEqual({ status: 'not-ready', isUserBusy: true });
  await call(false);

  // From here on, the backend takes no older version.
  const { control } = app.cloud;
  await control.setHabits({ updates: { version: '2.0.0', refusesApp: true } });
  const { pagesPort, exit } = app.process;
  expect(await restart()).toEqual({ status: 'requested' });
  expect(await exit).toEqual([0, null]);
  expect(readFileSync(appImage, 'utf8')).toContain('2.0.0/app');
  const page: Page = await until('the new version', () => attachToPage(pagesPort));
  await expect
    .poll(() => askHost(page, 'getUpdateStatus').catch(String))
    .toMatchObject({ currentVersion: '2.0.0', state: { type: 'idle' } });
  const versionsHeard = async () =>
    (await control.calls({ call: 'EnsureTambBox' })).map(({ headers }) => headers['x-mivren-client-version']);
  await expect.poll(versionsHeard).toContain('2.0.0+dev');
  const chat = chatWindow(page);
  await chat.botRow('Box Bot').click();
  await chat.send('Hello');
  await chat.said('Box Bot', 'Hello').waitFor();
  expect(await askHost(page, 'getUpdateStatus')).toMatchObject({ isBelowMinimumVersion: false });
  await control.setHabits({ updates: {} });
  await page.close();
  await expect.poll(app.family).toEqual([]);
  const confirmations = async () => {
    const calls = await control.calls({ call: 'SubmitLogs' });
    const logs = calls.flatMap(({ body }) => (body as { logs: { metadata: Record<string, string> }[] }).logs);
    const confirmed = logs.filter(({ metadata }) => metadata.outcome === 'confirmed');
    return new Set(confirmed.map(({ metadata }) => metadata.entry_id)).size;
  };
  // A quit has only a moment for its reports. The next start sends the rest, and those that may not have arrived.
  if ((await confirmations()) === 0) await app.start();
  await expect.poll(confirmations).toBe(1);
});
