import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { createInterface } from 'node:readline';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { hostFolder } from '../scripts/build/hostBuild.ts';
import { attachToPage, freePort } from './runtime/attachToPage.ts';
import { endProcess, familyOf, makeDataFolder } from './runtime/program.ts';

const dataFolder = makeDataFolder();
const programs = join(dataFolder, 'programs');
const openedFile = join(dataFolder, 'opened');
let app: ChildProcess;
let pagesPort = 0;
let page: Page;

const start = (env: NodeJS.ProcessEnv = {}, ...args: string[]) =>
  spawn(process.execPath, [join(hostFolder, 'boot.js'), ...args], {
    env: {
      ...process.env,
      PATH: [programs, process.env.PATH].join(delimiter),
      TAMB_DEV_DATA_DIR: dataFolder,
      ...env,
    },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
const opened = () => readFileSync(openedFile, 'utf8');

beforeAll(async () => {
  // Stands in for the system's browser.
  mkdirSync(programs);
  writeFileSync(join(programs, 'xdg-open'), `#!/bin/sh\necho "$@" >> ${openedFile}\n`);
  chmodSync(join(programs, 'xdg-open'), 0o755);
  writeFileSync(openedFile, '');
  writeFileSync(join(dataFolder, 'settings.json'), '{"version":1,"themePreference":"dark"}');

  pagesPort = await freePort();
  app = start({ TAMB_DEV_PAGES_PORT: String(pagesPort) });
  for await (const line of createInterface(app.stdout!)) if (line.includes('start-up')) break;
  page = await attachToPage(pagesPort);
});
afterAll(() => {
  app.kill('SIGKILL');
  for (const { id } of familyOf(dataFolder)) endProcess(id);
  rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 });
});

const themeOf = (from: Page) => from.evaluate(() => document.documentElement.dataset.theme);

test('the first page wears the user’s theme before anybody answers its calls', async () => {
  expect(await themeOf(page)).toBe('dark');
  expect(await page.evaluate(() => tamb.boot.mainEdge)).toBe('starting');
});

test('the page can’t be led away, and a link opens outside when the user follows it', async () => {
  const url = page.url();
  await page.evaluate(() => {
    window.open('https://scripted.example/');
    location.href = 'https://led-away.example/';
  });
  await page.evaluate(() => {
    const link = Object.assign(document.createElement('a'), {
      href: 'https://site.example/a?b=c',
      textContent: 'Site',
    });
    document.body.prepend(link);
  });
  await page.getByText('Site').click();
  await expect.poll(opened).toBe('https://site.example/a?b=c\n');
  expect(page.url()).toBe(url);
});

test('a page whose process dies comes back', async () => {
  const crashed = new Promise((resolve) => page.once('crash', resolve));
  for (const { id, command } of familyOf(dataFolder)) if (/--type=renderer/.test(command)) endProcess(id);
  await crashed;
  const readTheme = async () => themeOf(await attachToPage(pagesPort));
  await expect.poll(() => readTheme().catch(String), { timeout: 20_000 }).toBe('dark');
});

test('a further start brings this one forward and ends', async () => {
  const second = start();
  expect(await once(second, 'exit')).toEqual([0, null]);
  expect(app.exitCode).toBeNull();
});

test('the app ends with its last window', async () => {
  const exit = once(app, 'exit');
  const [window] = (await attachToPage(pagesPort)).context().pages();
  await window?.close();
  expect(await exit).toEqual([0, null]);
  await expect.poll(() => familyOf(dataFolder), { timeout: 20_000 }).toEqual([]);
});
