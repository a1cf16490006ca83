import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { startLocalCloud } from '../src/local-cloud/startLocalCloud.ts';
import { findBrowserProgram } from '../src/desktop-runtime/chromium/browserProgram.ts';
import { pagesBuild } from './build/pagesBuild.ts';
import { buildFolder } from './build/root.ts';

/** `node scripts/drawGallery.ts [section …]` takes pictures of the gallery's sections, dark and light. */
const sections = process.argv.slice(2);
const folder = join(buildFolder, 'gallery');
mkdirSync(folder, { recursive: true });

// Several builders may take pictures at once.
const cacheDir = join(buildFolder, `vite-${process.pid}`);
const server = await createServer({
  ...pagesBuild({ isPackaged: false }),
  cacheDir,
  server: { host: '127.0.0.1', port: 0 },
});
await server.listen();
const cloud = await startLocalCloud();
const address = server.resolvedUrls?.local[0] ?? '';
const browser = await chromium.launch({ executablePath: findBrowserProgram(process.env)! });
try {
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
  // The app's host would pass these calls on.
  await page.route('https://tamb-billing.tamb.invalid/**', async (route) => {
    const url = route
      .request()
      .url()
      .replace(/^https:\/\/[^/]+/, cloud.addresses.backend);
    const { origin: _, ...headers } = route.request().headers();
    const response = await route.fetch({ url, headers });
    await route.fulfill({ response, headers: { ...response.headers(), 'access-control-allow-origin': '*' } });
  });
  page.on('pageerror', (error) => console.error(error.message));
  page.on('console', (line) => line.type() === 'error' && console.error(line.text()));
  for (const section of sections.length > 0 ? sections : ['']) {
    for (const theme of ['dark', 'light']) {
      await page.goto(`${address}gallery/?theme=${theme}${section && `&section=${section}`}`);
      await page.waitForSelector('.tamb-gallery');
      await page.evaluate(() => document.fonts.ready);
      const file = join(folder, `${section || 'whole'}-${theme}.png`);
      await page.screenshot({ path: file, fullPage: true });
      console.log(file);
    }
  }
} finally {
  await browser.close();
  await server.close();
  await cloud.stop();
  rmSync(cacheDir, { recursive: true, force: true });
}
