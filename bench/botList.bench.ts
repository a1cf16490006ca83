import { chmodSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { makeDataFolder } from '../e2e/runtime/program.ts';
import { startLocalCloud } from '../src/local-cloud/startLocalCloud.ts';
import { timeBareWindow } from './browser/bareWindow.ts';
import { startBuiltApp, warmUp } from './browser/builtApp.ts';
import { checkRatio } from './ratio.ts';

/** From the start of the process to a list of fifty Bots, for a signed-in user, against a bare window's first paint. */
const BOTS = 50;
const ROUNDS = 11;
const folders = { app: makeDataFolder(), bare: makeDataFolder() };
const cloud = await startLocalCloud({ newAccounts: { bots: BOTS } });

// Stands in for the system's browser.
const programs = join(folders.app, 'programs');
const openedFile = join(folders.app, 'opened');
mkdirSync(programs);
writeFileSync(join(programs, 'xdg-open'), `#!/bin/sh\nprintf %s "$1" > ${openedFile}\n`);
chmodSync(join(programs, 'xdg-open'), 0o755);
writeFileSync(openedFile, '');

const startApp = () =>
  startBuiltApp(folders.app, {
    PATH: [programs, process.env.PATH].join(delimiter),
    TAMB_BACKEND_URL: cloud.addresses.backend,
    TAMB_MIVREN_WEBSITE_URL: cloud.addresses.website,
  });

/** Waits in the page, and gives the time of the frame that shows what was waited for. */
const timeWhen = (condition: string) => `new Promise((resolve) => {
  const look = () => {
    if (!(${condition})) return false;
    requestAnimationFrame(() => setTimeout(() => resolve(Date.now())));
    return true;
  };
  if (look()) return;
  const observer = new MutationObserver(() => look() && observer.disconnect());
  observer.observe(document, { subtree: true, childList: true });
})`;
const LIST_IS_THERE = `document.querySelectorAll('nav [data-agent-id]').length === ${BOTS}`;
const SIGN_IN = `[...document.querySelectorAll('button')].find((button) => button.textContent === 'Sign in')`;

async function signIn(): Promise<void> {
  const app = await startApp();
  await app.ask(timeWhen(SIGN_IN));
  await app.ask(`${SIGN_IN}.click()`);
  while (readFileSync(openedFile, 'utf8') === '') await sleep(50);
  await cloud.control.approveLogin({ url: readFileSync(openedFile, 'utf8') });
  await app.ask(timeWhen(LIST_IS_THERE));
  await app.settled;
  await app.end();
}

async function timeApp(): Promise<number> {
  const app = await startApp();
  const shownAt = await app.ask<number>(timeWhen(LIST_IS_THERE));
  await app.settled;
  await app.end();
  return shownAt - app.startedAt;
}

await signIn();
await warmUp(startApp);
await timeBareWindow(folders.bare);
const times = { app: [] as number[], bare: [] as number[] };
for (let round = 0; round < ROUNDS; round++) {
  times.app.push(await timeApp());
  times.bare.push(await timeBareWindow(folders.bare));
}
await cloud.stop();
for (const folder of Object.values(folders)) rmSync(folder, { recursive: true, force: true, maxRetries: 5 });

checkRatio(`start to a list of ${BOTS} Bots`, 'ms', times.app, times.bare, 3);
