import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import type { Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { hostFolder } from '../scripts/build/hostBuild.ts';
import { attachToPage, freePort } from './runtime/attachToPage.ts';
import { endProcess, familyOf, makeDataFolder } from './runtime/program.ts';

const dataFolder = makeDataFolder();
const running: ChildProcess[] = [];
afterAll(() => {
  for (const app of running) app.kill('SIGKILL');
  for (const { id } of familyOf(dataFolder)) endProcess(id);
  rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 });
});

async function startApp() {
  const pagesPort = await freePort();
  const app = spawn(process.execPath, [join(hostFolder, 'boot.js')], {
    env: { ...process.env, TAMB_DEV_DATA_DIR: dataFolder, TAMB_DEV_PAGES_PORT: String(pagesPort) },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  running.push(app);
  const exit = once(app, 'exit');
  for await (const line of createInterface(app.stdout)) if (line.includes('start-up')) break;
  return { exit, page: await attachToPage(pagesPort) };
}

async function placeWindow(page: Page, bounds: { left: number; top: number; width: number; height: number }) {
  const devtools = await page.context().newCDPSession(page);
  const { windowId } = await devtools.send('Browser.getWindowForTarget');
  await devtools.send('Browser.setWindowBounds', { windowId, bounds });
}

const placeOf = (page: Page) => page.evaluate(() => [screenX, screenY, outerWidth, outerHeight]);
const roomOf = (page: Page) => page.evaluate(() => [innerWidth, innerHeight]);

test('the keys zoom, reload and quit, and the next start opens the window where it was', async () => {
  const { page, exit } = await startApp();
  await placeWindow(page, { left: 140, top: 90, width: 960, height: 600 });
  await expect.poll(() => roomOf(page)).toEqual([960, 600]);

  for (let step = 0; step < 2; step++) await page.keyboard.press('Control+Equal');
  await expect.poll(() => roomOf(page)).toEqual([800, 500]);
  // A page that is zoomed doesn't notice by itself that its window changes.
  await placeWindow(page, { left: 140, top: 90, width: 1080, height: 720 });
  await expect.poll(() => roomOf(page)).toEqual([900, 600]);

  const isReloaded = page.waitForEvent('load');
  await page.keyboard.press('Control+r');
  await isReloaded;
  expect(await roomOf(page)).toEqual([900, 600]);

  // Content in a frame of its own process gets the keys, and mustn't keep them from the host.
  await page.evaluate(async () => {
    const frame = Object.assign(document.createElement('iframe'), { srcdoc: '<input autofocus>' });
    frame.sandbox.add('allow-scripts');
    document.body.replaceChildren(frame);
  });
  await page.frameLocator('iframe').locator('input').click();
  await page.keyboard.press('Control+0');
  await expect.poll(() => roomOf(page)).toEqual([1080, 720]);

  // The driver loses its page along with the app.
  await page.keyboard.press('Control+q').catch(() => {});
  expect(await exit).toEqual([0, null]);
  const next = await startApp();
  await expect.poll(() => placeOf(next.page)).toEqual([140, 90, 1080, 720]);
});
