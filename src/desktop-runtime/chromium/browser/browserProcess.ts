import { spawn } from 'node:child_process';
import { once } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createDevTools, type DevTools } from './devtools.ts';

/** A browser that ends with this process at the latest, since it lives only as long as its pipe. */
export interface BrowserProcess extends DevTools {
  readonly pid: number;
  /** Resolves when the process has ended. */
  readonly ended: Promise<void>;
  /** The latest error that it has printed, if any. */
  lastError(): string | undefined;
  end(): Promise<void>;
  /** Ends the browser at once, without telling its pages. */
  kill(): void;
}

export async function startBrowserProcess(
  program: string,
  switches: string[],
  env = process.env,
): Promise<BrowserProcess> {
  const child = spawn(program, switches, {
    env,
    stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    // Ctrl+C in the terminal is for the host, which closes the browser in its own order.
    detached: true,
  });
  // Programs that it has started may hold its output open for longer.
  const ended = new Promise<void>((resolve) => child.once('exit', () => resolve()));
  let printed = '';
  child.stderr!.setEncoding('utf8').on('data', (text: string) => {
    printed = (printed + text).slice(-LONGEST_ERROR);
  });
  await once(child, 'spawn');
  const devtools = createDevTools({
    input: child.stdio[3] as Writable,
    output: child.stdio[4] as unknown as Readable,
  });
  const kill = () => void child.kill('SIGKILL');
  return {
    ...devtools,
    pid: child.pid!,
    ended,
    lastError: () => Array.from(printed.matchAll(/:(?:ERROR|FATAL):\S+\] (.+)/g), ([, text]) => text).at(-1),
    kill,
    async end() {
      devtools.browser.tell('Browser.close');
      const killing = patience.arm(kill);
      await ended;
      killing.dispose();
    },
  };
}

const LONGEST_ERROR = 4096;
/** How long a browser may take to put its profile away. */
const patience = createDelayPolicy({ name: 'browser-end', delayMs: 3000, keepEventLoopAlive: true });
