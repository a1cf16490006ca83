import { rmSync } from 'node:fs';
import { makeDataFolder } from '../e2e/runtime/program.ts';
import { timeBareWindow } from './browser/bareWindow.ts';
import { startBuiltApp, warmUp } from './browser/builtApp.ts';
import { checkRatio } from './ratio.ts';

/** From the start of the process to the first text in the window, for the app and for a browser with a plain page. */
const ROUNDS = 15;
const folders = { app: makeDataFolder(), bare: makeDataFolder() };

const FIRST_TEXT = `new Promise((resolve) => {
  new PerformanceObserver((list) => {
    const [paint] = list.getEntriesByName('first-contentful-paint');
    if (paint) resolve(performance.timeOrigin + paint.startTime);
  }).observe({ type: 'paint', buffered: true });
})`;

async function timeApp(): Promise<number> {
  const app = await startBuiltApp(folders.app);
  await app.settled;
  const paintedAt = await app.ask<number>(FIRST_TEXT);
  await app.end();
  return paintedAt - app.startedAt;
}

await warmUp(() => startBuiltApp(folders.app));
await timeBareWindow(folders.bare);
const times = { app: [] as number[], bare: [] as number[] };
for (let round = 0; round < ROUNDS; round++) {
  times.app.push(await timeApp());
  times.bare.push(await timeBareWindow(folders.bare));
}
for (const folder of Object.values(folders)) rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
checkRatio('start to first text', 'ms', times.app, times.bare, 1.5);
