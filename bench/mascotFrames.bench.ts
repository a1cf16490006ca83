/*
 * Serves the gallery's crowd of mascots from a development server and opens it in a browser beside
 * an empty page. It measures the frame times of the two in turns, then counts DOM writes and heap
 * growth while the Bots move. Last it takes away the reason to move, first by reduced motion and
 * then by pushing them out of view, and expects no writes. A missed limit throws, and the browser,
 * the server and the cache folder are cleared away all the same.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { createServer } from 'vite';
import { pagesBuild } from '../scripts/build/pagesBuild.ts';
import { buildFolder } from '../scripts/build/root.ts';
import { findBrowserProgram } from '../src/desktop-runtime/chromium/browserProgram.ts';
import { checkRatio } from './ratio.ts';

/** Twenty moving Bots against an empty page: as many frames, and nothing at all once nobody sees them move. */
const cacheDir = join(buildFolder, `vite-${process.pid}`);
/**
 * Port 0 lets the system pick a free one, which resolvedUrls tells once the server listens.
 */
const server = await createServer({
  ...pagesBuild({ isPackaged: false }),
  cacheDir,
  server: { host: '127.0.0.1', port: 0 },
});
await server.listen();
const browser = await chromium.launch({ executablePath: findBrowserProgram(process.env)! });

const frameTimes = (page: Page) =>
  page.evaluate(async () => {
    const times: number[] = [];
    let last = await new Promise(requestAnimationFrame);
    while (times.length < 120) {
      const now = await new Promise<number>(requestAnimationFrame);
      times.push(now - last);
      last = now;
    }
    return times;
  });

/** What a page writes into its drawings within a second. */
const writes = (page: Page) =>
  page.evaluate(async () => {
    const count = { attributes: 0, childList: 0, characterData: 0 };
    const observer = new MutationObserver((records) => {
      for (const { type } of records) count[type] += 1;
    });
    // Changes of text aren't observed, so characterData stays 0; the key is there because a
    // record's type may name it.
    observer.observe(document, { subtree: true, attributes: true, childList: true });
    await new Promise((resolve) => setTimeout(resolve, 1000));
    observer.disconnect();
    return count;
  });

const heapOf = async (page: Page) => {
  const session = await page.context().newCDPSession(page);
  // Without a collection first, garbage that merely waits would count as growth.
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  await session.detach();
  return usedSize / 2 ** 20;
};

function expectNothing(when: string, { attributes, childList }: { attributes: number; childList: number }) {
  console.log(`${when}: ${attributes + childList} writes a second`);
  if (attributes + childList > 0) throw new Error(`Bots still move ${when}`);
}

try {
  const [crowd, empty] = [await browser.newPage(), await browser.newPage()];
  await crowd.goto(`${server.resolvedUrls?.local[0]}gallery/?section=mascotCrowd`);
  await crowd.waitForSelector('.tamb-mascot svg');
  const times = { crowd: [] as number[], empty: [] as number[] };
  // The times of this pass are dropped; it runs so that what the first frames allocate is already
  // in heapBefore.
  await frameTimes(crowd);
  const heapBefore = await heapOf(crowd);
  for (let round = 0; round < 4; round++) {
    for (const [name, page] of [
      ['crowd', crowd],
      ['empty', empty],
    ] as const) {
      // A page behind another may get no animation frames, and frameTimes would wait for them.
      await page.bringToFront();
      times[name].push(...(await frameTimes(page)));
    }
  }
  checkRatio('frame with twenty Bots', 'ms', times.crowd, times.empty, 1.15);

  await crowd.bringToFront();
  const moving = await writes(crowd);
  const grown = (await heapOf(crowd)) - heapBefore;
  console.log(
    `moving: ${moving.attributes} attributes written, ${moving.childList} elements rebuilt a second`,
  );
  console.log(`memory: ${grown.toFixed(1)} MB more than at first`);
  // No attribute writes would mean that nothing moves, and the checks for stillness below would
  // prove nothing.
  if (moving.attributes === 0 || moving.childList > 0) throw new Error('A frame must only change attributes');
  if (grown > 12) throw new Error('Moving Bots gather memory');

  await crowd.emulateMedia({ reducedMotion: 'reduce' });
  // Each Bot draws once more, at rest.
  await crowd.waitForTimeout(200);
  expectNothing('with reduced motion', await writes(crowd));
  // Motion is allowed again, so that only being out of view can keep the Bots still.
  await crowd.emulateMedia({ reducedMotion: 'no-preference' });
  await crowd.evaluate(() => {
    document.body.style.paddingTop = '3000px';
  });
  await crowd.waitForTimeout(200);
  expectNothing('out of view', await writes(crowd));
} finally {
  await browser.close();
  await server.close();
  rmSync(cacheDir, { recursive: true, force: true });
}
