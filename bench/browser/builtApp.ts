import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as sleep } from 'node:timers/promises';
import { freePort } from '../../e2e/runtime/attachToPage.ts';
import { endProcess, familyOf } from '../../e2e/runtime/program.ts';
import { hostFolder } from '../../scripts/build/hostBuild.ts';
import { askPage } from './askPage.ts';

/** The app as people start it, watched without a driver, which would slow it down. */
export interface BuiltApp {
  startedAt: number;
  /** Resolves when all its services run. */
  settled: Promise<void>;
  /** Gives what the expression comes to in the first window, which may not be open yet. */
  ask<T>(expression: string): Promise<T>;
  end(): Promise<void>;
}

export async function startBuiltApp(dataFolder: string, env: NodeJS.ProcessEnv = {}): Promise<BuiltApp> {
  const port = await freePort();
  const startedAt = Date.now();
  const app = spawn(process.execPath, [join(hostFolder, 'boot.js')], {
    env: { ...process.env, TAMB_DEV_DATA_DIR: dataFolder, TAMB_DEV_PAGES_PORT: String(port), ...env },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const exit = once(app, 'exit');
  const settled = Promise.withResolvers<void>();
  void exit.then(() => settled.reject(new Error('The app ended while it was starting.')));
  // Whoever ends the app needn't have waited for it.
  settled.promise.catch(() => {});
  createInterface(app.stdout).on('line', (line) => {
    if (line.includes('start-up')) settled.resolve();
  });
  return {
    startedAt,
    settled: settled.promise,
    ask: (expression) => askPage(port, expression),
    async end() {
      app.kill();
      await Promise.race([exit, sleep(LONGEST_QUIT_MS)]);
      for (const { id } of familyOf(dataFolder)) endProcess(id);
    },
  };
}

const LONGEST_QUIT_MS = 10_000;

/** Starts the app as often as it takes until it finds the compiled code of earlier starts, as people's starts do. */
export async function warmUp(start: () => Promise<BuiltApp>): Promise<void> {
  for (const pauseMs of [CODE_IS_KEPT_MS, 0]) {
    const app = await start();
    await app.settled;
    await sleep(pauseMs);
    await app.end();
  }
}

const CODE_IS_KEPT_MS = 12_000;
