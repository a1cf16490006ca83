import { execFileSync, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, chownSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { makeAppFolder } from '../scripts/package/appFolder.ts';
import { makeDeb } from '../scripts/package/deb.ts';
import { runTool } from '../scripts/package/runTool.ts';
import { packagesNamedIn } from '../scripts/package/runtimePackages.ts';
import { makeSingleFile } from '../scripts/package/singleFile.ts';
import { spawnAttached } from '../scripts/system/spawnAttached.ts';
import { findBrowserProgram } from '../src/desktop-runtime/chromium/browserProgram.ts';
import { type LocalCloud, startLocalCloud } from '../src/local-cloud/startLocalCloud.ts';
import { createAppLog } from './harness/appLog.ts';
import { attachToPage } from './harness/attachToPage.ts';
import { keepEvidence } from './harness/keepEvidence.ts';
import { freePort } from './harness/pagesPort.ts';
import { familyOf, makeDataFolder, removeDataFolder } from './harness/processes.ts';
import { watchHiddenErrors } from './harness/hiddenErrors.ts';
import { openTestDesktop, type TestDesktop } from './harness/testDesktop.ts';
import { PATIENCE_MS, until } from './harness/until.ts';
import { watchPages } from './harness/watchPages.ts';

const VERSION = '1.0.0';
/** An installed app doesn't run as root, so the user "nobody" starts it in place of that. */
const nobody = process.getuid?.() === 0 ? { uid: 65_534, gid: 65_534 } : undefined;

/** Outside of the project, whose own packages would stand in for those that were left out. */
const folder = makeDataFolder();
const appFolder = join(folder, 'orvo-bot');
let desktop: TestDesktop;
let cloud: LocalCloud;

beforeAll(async () => {
  if (nobody) chmodSync(folder, 0o711);
  [desktop, cloud] = await Promise.all([openTestDesktop(), startLocalCloud()]);
  await makeAppFolder(appFolder, { version: VERSION, track: 'stable' });
});
afterAll(async () => {
  removeDataFolder(folder);
  desktop.close();
  await cloud.stop();
});

/** Starts the app in a home of its own, waits for the sign-in, and ends it. */
async function tryOut(program: string): Promise<void> {
  const home = makeDataFolder();
  const pagesPort = await freePort();
  // The app itself opens no port for a driver once it is packaged.
  const browser = join(home, 'browser');
  const start = `exec '${findBrowserProgram(process.env)}' --remote-debugging-port=${pagesPort} "$@"`;
  writeFileSync(browser, `#!/bin/sh\n${start}\n`, { mode: 0o755 });
  if (nobody) chownSync(home, nobody.uid, nobody.gid);
  const app = spawnAttached(program, [], {
    ...nobody,
    cwd: home,
    env: {
      PATH: process.env.PATH,
      HOME: home,
      TMPDIR: home,
      DISPLAY: desktop.settings.DISPLAY,
      TAMB_CHROMIUM: browser,
      TAMB_BACKEND_URL: cloud.addresses.backend,
      TAMB_MIVREN_WEBSITE_URL: cloud.addresses.website,
      TAMB_DISABLE_UPDATES: '1',
    },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  const log = createAppLog();
  const seams = watchHiddenErrors([]);
  for (const output of [app.stdout!, app.stderr!])
    createInterface(output).on('line', (line) => {
      log.add('host', line);
      seams.noteHostLine(line);
    });
  const ending = new AbortController();
  const exit = once(app, 'exit').finally(() => ending.abort(new Error('The app has ended by itself.')));
  let page: Page | undefined;
  try {
    page = await until('a window', () => attachToPage(pagesPort), ending.signal);
    await watchPages(page, { log, seams });
    await page.getByRole('button', { name: 'Sign in', exact: true }).waitFor({ timeout: PATIENCE_MS });
    expect(seams.take()).toEqual([]);
    app.kill();
    await expect.poll(() => familyOf(home)).toEqual([]);
    expect(await exit).toEqual([0, null]);
  } catch (error) {
    const evidence = await keepEvidence('packages', { page, log: log.text() });
    console.error(`${log.text()}\nPicture and log: ${evidence}`);
    throw error;
  } finally {
    removeDataFolder(home);
  }
}

test('the packages that the app loads are there, and whole', () => {
  const names = JSON.stringify(packagesNamedIn(join(appFolder, 'app/host')));
  const load = `for (const name of ${names}) await import(name)`;
  execFileSync(join(appFolder, 'node'), ['--input-type=module', '--eval', load], {
    cwd: join(appFolder, 'app'),
    stdio: 'pipe',
  });
});

test('the app starts from the Debian package', async () => {
  if (spawnSync('dpkg-deb', ['--version']).error) {
    process.stderr.write(
      'There is no dpkg-deb. The folder that the package would hold is tried in its place.\n',
    );
    return tryOut(join(appFolder, 'orvo-bot'));
  }
  runTool('dpkg-deb', '-x', await makeDeb(appFolder, folder, VERSION), join(folder, 'deb'));
  await tryOut(join(folder, 'deb/opt/Orvo Bot/orvo-bot'));
});

test('the app starts from the single file', () => tryOut(makeSingleFile(appFolder, folder, VERSION)));
