import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { attachToPage, freePort } from '../e2e/runtime/attachToPage.ts';
import { makeDataFolder } from '../e2e/runtime/program.ts';
import { hostFolder } from '../scripts/build/hostBuild.ts';
import { openBareWindow } from './browser/bareWindow.ts';
import { checkRatio } from './ratio.ts';

/** From the start of the process to the first paint, for the built app and for a browser window with a plain page. */
const folders = { app: makeDataFolder(), bare: makeDataFolder() };

async function timeApp(): Promise<number> {
  const pagesPort = await freePort();
  const startedAt = Date.now();
  const app = spawn(process.execPath, [join(hostFolder, 'boot.js')], {
    env: { ...process.env, TAMB_DEV_DATA_DIR: folders.app, TAMB_DEV_PAGES_PORT: String(pagesPort) },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const exit = once(app, 'exit');
  // A driver that attached any earlier would slow the start down.
  for await (const line of createInterface(app.stdout)) if (line.includes('start-up')) break;
  const page = await attachToPage(pagesPort);
  const paintedAt = await page.evaluate(async () => {
    const paint = await new Promise<PerformanceEntry>((resolve) => {
      const observer = new PerformanceObserver((list) => {
        for (const entry of list.getEntriesByName('first-contentful-paint')) resolve(entry);
      });
      observer.observe({ type: 'paint', buffered: true });
    });
    return performance.timeOrigin + paint.startTime;
  });
  app.kill();
  await exit;
  return paintedAt - startedAt;
}

async function timeBare(): Promise<number> {
  const bare = await openBareWindow('paint.html', folders.bare);
  const paintedAt = (await bare.told) as number;
  await bare.end();
  return paintedAt - bare.startedAt;
}

const times = { app: [] as number[], bare: [] as number[] };
for (let round = 0; round < 10; round++) {
  times.app.push(await timeApp());
  times.bare.push(await timeBare());
}
for (const folder of Object.values(folders)) rmSync(folder, { recursive: true, force: true, maxRetries: 5 });

// The first start of each makes its profile, and doesn't count.
checkRatio('start to first paint', 'ms', times.app.slice(1), times.bare.slice(1), 1.5);
process.exit();
