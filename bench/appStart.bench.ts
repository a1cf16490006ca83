import { makeDataFolder, removeDataFolder } from '../e2e/harness/processes.ts';
import { timeBareWindow } from './browser/bareWindow.ts';
import { warmInstallation } from './browser/warmInstallation.ts';
import { checkRatio } from './ratio.ts';

/** From the start of the process to the first text in the window, for the app and for a browser with a plain page. */
const ROUNDS = 15;
const installation = await warmInstallation({ world: {} });
const bareFolder = makeDataFolder();

const FIRST_TEXT = `new Promise((resolve) => {
  new PerformanceObserver((list) => {
    const [paint] = list.getEntriesByName('first-contentful-paint');
    if (paint) resolve(performance.timeOrigin + paint.startTime);
  }).observe({ type: 'paint', buffered: true });
})`;

async function timeApp(): Promise<number> {
  const app = await installation.launch();
  await app.settled;
  const paintedAt = await app.ask<number>(FIRST_TEXT);
  await app.quit();
  return paintedAt - app.startedAt;
}

await timeBareWindow(bareFolder);
const times = { app: [] as number[], bare: [] as number[] };
for (let round = 0; round < ROUNDS; round++) {
  times.app.push(await timeApp());
  times.bare.push(await timeBareWindow(bareFolder));
}
await installation.remove();
removeDataFolder(bareFolder);
checkRatio('start to first text', 'ms', times.app, times.bare, 1.5);
