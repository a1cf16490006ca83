import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import type { Page } from 'playwright-core';
import { vi } from 'vitest';
import { hostFolder } from '../../scripts/build/hostBuild.ts';
import { type LocalCloud, startLocalCloud } from '../../src/local-cloud/startLocalCloud.ts';
import { attachToPage, freePort } from './attachToPage.ts';
import { endProcess, familyOf, makeDataFolder } from './program.ts';

/** The built app before a cloud of its own. A stand-in for the system's browser notes what it is to open. */
export interface AppWithCloud {
  cloud: LocalCloud;
  dataFolder: string;
  /** Starts the app, for the first time or again, and gives its window. */
  start(): Promise<Page>;
  /** The window as it is now: a browser that has died takes the driver's old one along. */
  attach(): Promise<Page>;
  quit(): Promise<void>;
  openedUrls(): string[];
  /** Does what the user does in the browser once the app has sent them there. */
  allowNextLogin(email: string): Promise<void>;
  /** Ends the app's processes of this kind, as a crash would. */
  crash(command: RegExp): void;
  clean(): Promise<void>;
}

export async function openAppWithCloud(): Promise<AppWithCloud> {
  const dataFolder = makeDataFolder();
  const programs = join(dataFolder, 'programs');
  const openedFile = join(dataFolder, 'opened');
  mkdirSync(programs);
  writeFileSync(join(programs, 'xdg-open'), `#!/bin/sh\necho "$@" >> ${openedFile}\n`);
  chmodSync(join(programs, 'xdg-open'), 0o755);
  writeFileSync(openedFile, '');
  const cloud = await startLocalCloud();
  let app: ChildProcess | null = null;
  let logins = 0;
  let pagesPort = 0;
  const attach = () => vi.waitFor(() => attachToPage(pagesPort), { timeout: 30_000, interval: 100 });
  const openedUrls = () => readFileSync(openedFile, 'utf8').split('\n').filter(Boolean);

  return {
    cloud,
    dataFolder,
    async start() {
      pagesPort = await freePort();
      app = spawn(process.execPath, [join(hostFolder, 'boot.js')], {
        env: {
          ...process.env,
          PATH: [programs, process.env.PATH].join(delimiter),
          TAMB_DEV_DATA_DIR: dataFolder,
          TAMB_DEV_PAGES_PORT: String(pagesPort),
          TAMB_BACKEND_URL: cloud.addresses.backend,
          TAMB_MIVREN_WEBSITE_URL: cloud.addresses.website,
        },
        stdio: 'inherit',
      });
      return attach();
    },
    attach,
    async quit() {
      if (!app) return;
      const exit = once(app, 'exit');
      app.kill('SIGTERM');
      await exit;
    },
    openedUrls,
    async allowNextLogin(email) {
      const number = logins++;
      const url = await vi.waitUntil(() => openedUrls()[number], { timeout: 20_000 });
      const fields = new URL(url).searchParams;
      fields.set('email', email);
      const answer = await fetch(url, { method: 'POST', body: fields });
      if (!answer.ok) throw new Error(`The login page answered ${answer.status}.`);
    },
    crash(command) {
      for (const member of familyOf(dataFolder)) if (command.test(member.command)) endProcess(member.id);
    },
    async clean() {
      app?.kill('SIGKILL');
      for (const { id } of familyOf(dataFolder)) endProcess(id);
      rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 });
      await cloud.stop();
    },
  };
}
