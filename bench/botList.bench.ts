import { makeDataFolder, removeDataFolder } from '../e2e/harness/processes.ts';
import { timeBareParts } from './browser/bareParts.ts';
import { timeWhen } from './browser/timeWhen.ts';
import { warmInstallation } from './browser/warmInstallation.ts';
import { checkRatio } from './ratio.ts';

/** From the start of the process to a list of fifty Bots, for a signed-in user, against the bare parts. */
const BOTS = 50;
const ROUNDS = 11;
const installation = await warmInstallation({ world: { bots: BOTS }, signedIn: true });
const bareFolder = makeDataFolder();

/** Only the rows in sight are in the document; each says how many there are. */
const LIST_IS_THERE = `document.querySelector('nav [aria-setsize="${BOTS}"]:nth-child(10)') !== null`;

async function timeApp(): Promise<number> {
  const app = await installation.launch();
  const shownAt = await app.ask<number>(timeWhen(LIST_IS_THERE));
  await app.settled;
  await app.quit();
  return shownAt - app.startedAt;
}

await timeBareParts(bareFolder);
const times = { app: [] as number[], bare: [] as number[] };
for (let round = 0; round < ROUNDS; round++) {
  times.app.push(await timeApp());
  times.bare.push(await timeBareParts(bareFolder));
}
await installation.remove();
removeDataFolder(bareFolder);

checkRatio(`start to a list of ${BOTS} Bots`, 'ms', times.app, times.bare, 1.8);
