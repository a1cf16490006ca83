import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { connect } from 'node:net';
import { join } from 'node:path';
import { browserEnvironment } from '../childEnvironment.ts';
import type { BrowserProcess } from './browserProcess.ts';

export interface TargetOpener {
  /** Has the running browser open a window without tabs at this address. */
  open(browser: BrowserProcess, url: string): Promise<void>;
}

export const headlessOpener: TargetOpener = {
  async open({ browser }, url) {
    await browser.send('Target.createTarget', { url });
  },
};

/**
 * DevTools can only open windows with tabs. A second start of the browser opens one without, by passing its arguments
 * on to the first. Sending them ourselves takes a few milliseconds, and a start takes a few hundred.
 */
export function createWindowOpener(
  program: string,
  profileFolder: string,
  switches: readonly string[],
): TargetOpener {
  return {
    async open(_browser, url) {
      const args = [`--user-data-dir=${profileFolder}`, `--app=${url}`, ...switches];
      const isTaken = await passOn(join(profileFolder, 'SingletonSocket'), [program, ...args]).catch(
        () => false,
      );
      if (isTaken) return;
      const second = spawn(program, args, {
        stdio: 'ignore',
        env: browserEnvironment(process.env, profileFolder),
      });
      await once(second, 'exit');
    },
  };
}

async function passOn(socketPath: string, command: string[]): Promise<boolean> {
  const socket = connect(socketPath);
  socket.end(['START', process.cwd(), ...command].join('\0'));
  let answer = '';
  for await (const part of socket) answer += String(part);
  return answer.startsWith('ACK');
}
