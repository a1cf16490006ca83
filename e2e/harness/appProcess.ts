import { once } from 'node:events';
import { createInterface } from 'node:readline';
import { setTimeout as sleep } from 'node:timers/promises';
import { spawnAttached } from '../../scripts/system/spawnAttached.ts';
import { HOST_ALLOCATOR } from '../../src/foundation/system/hostAllocator.ts';
import { askPage } from './askPage.ts';
import { freePort } from './pagesPort.ts';
import { PATIENCE_MS } from './until.ts';

/** One start of the app, watched without a driver. */
export interface AppProcess {
  /** Process id of the host. */
  pid: number;
  startedAt: number;
  pagesPort: number;
  /** Resolves when all its services run. */
  settled: Promise<void>;
  exit: Promise<[code: number | null, signal: NodeJS.Signals | null]>;
  /** Aborts when the process has ended. */
  ended: AbortSignal;
  /** Gives what the expression comes to in the first window, which may not be open yet. */
  ask<T>(expression: string): Promise<T>;
  /** Makes the app quit, as the desktop does at the end of a session. */
  quit(): Promise<void>;
}

export interface AppLaunch {
  entry: string;
  args: readonly string[];
  env: NodeJS.ProcessEnv;
  onLine(line: string): void;
}

export async function launchApp({ entry, args, env, onLine }: AppLaunch): Promise<AppProcess> {
  const pagesPort = await freePort();
  const startedAt = Date.now();
  const app = spawnAttached(process.execPath, [entry, ...args], {
    env: { ...process.env, ...HOST_ALLOCATOR, ...env, TAMB_DEV_PAGES_PORT: String(pagesPort) },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  const exit = once(app, 'exit') as AppProcess['exit'];
  const ending = new AbortController();
  const settled = Promise.withResolvers<void>();
  void exit.then(([code, signal]) => {
    const end = `The app has ended (${code ?? signal}).`;
    // In a log without it, a window that went along looks like one that hangs.
    onLine(end);
    ending.abort(new Error(end));
    settled.reject(ending.signal.reason);
  });
  // A caller may end the app without having waited for this.
  settled.promise.catch(() => {});
  for (const output of [app.stdout!, app.stderr!])
    createInterface(output).on('line', (line) => {
      onLine(line);
      if (line.includes('start-up')) settled.resolve();
    });

  return {
    pid: app.pid!,
    startedAt,
    pagesPort,
    settled: settled.promise,
    exit,
    ended: ending.signal,
    ask: (expression) => askPage(pagesPort, expression),
    async quit() {
      app.kill();
      if (!(await Promise.race([exit, sleep(PATIENCE_MS, null, { ref: false })])))
        throw new Error('The app doesn’t quit.');
    },
  };
}
