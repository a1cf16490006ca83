import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { journey } from './harness/journey.ts';

const app = journey({ world: {} });

async function placeWindow(page: Page, bounds: { left: number; top: number; width: number; height: number }) {
  const devtools = await page.context().newCDPSession(page);
  const { windowId } = await devtools.send('Browser.getWindowForTarget');
  await devtools.send('Browser.setWindowBounds', { windowId, bounds });
}

const placeOf = (page: Page) => page.evaluate(() => [screenX, screenY, outerWidth, outerHeight]);
const roomOf = (page: Page) => page.evaluate(() => [innerWidth, innerHeight]);

test('the keys zoom, reload and quit, and the next start opens the window where it was', async () => {
  const { page } = app;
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
  expect(await app.process.exit).toEqual([0, null]);
  await app.start();
  await expect.poll(() => placeOf(app.page)).toEqual([140, 90, 1080, 720]);
});
