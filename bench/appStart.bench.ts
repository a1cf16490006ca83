import { makeDataFolder, removeDataFolder } from '../e2e/harness/processes.ts';
import { timeBareParts } from './browser/bareParts.ts';
import { warmInstallation } from './browser/warmInstallation.ts';
import { checkRatio } from './ratio.ts';

/** From the start of the process to the first text in the window, for the app and for its bare parts. */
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

await timeBareParts(bareFolder);
const times = { app: [] as number[], bare: [] as number[] };
for (let round = 0; round < ROUNDS; round++) {
  times.app.push(await timeApp());
  times.bare.push(await timeBareParts(bareFolder));
}
await installation.remove();
removeDataFolder(bareFolder);
checkRatio('start to first text', 'ms', times.app, times.bare, 1.3);
