import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { delayWith, realClock } from '../../../foundation/clock.ts';
import { errorMessage } from '../../../foundation/errors/errorText.ts';
import type { Facts } from '../../contract/facts.ts';
import type { System } from '../../contract/system.ts';
import { confinementSwitches } from '../browser/switches.ts';
import { findBrowserProgram } from '../browserProgram.ts';
import { usersEnvironment } from '../childEnvironment.ts';
import type { DesktopDisplay } from '../x11/desktopDisplay.ts';

/** Hands addresses and files to the programs that the user has chosen for them. */
export const openWithDesktop = (
  facts: Facts,
  desktop: Pick<DesktopDisplay, 'launchToken'>,
): Pick<System, 'hasHandlerFor' | 'openUrl' | 'openFile'> => ({
  hasHandlerFor: (url) =>
    new Promise((resolve) => {
      const type = `x-scheme-handler/${new URL(url).protocol.slice(0, -1)}`;
      execFile('xdg-mime', ['query', 'default', type], { timeout: 3000 }, (failure, program) =>
        resolve(!failure && program.trim() !== ''),
      );
    }),
  async openUrl(url) {
    // A text that is no address could pass for a switch or a file.
    const { href, protocol } = new URL(url);
    const token = await desktop.launchToken();
    const env = token ? { XDG_ACTIVATION_TOKEN: token, DESKTOP_STARTUP_ID: token } : {};
    const problem = await open('xdg-open', [href], env);
    if (!problem) return;
    // A desktop without a browser for the web, or with one that won't start, still has the one that draws the app.
    const program = protocol.startsWith('http') ? findBrowserProgram(process.env) : null;
    if (!program || (await open(program, [...confinementSwitches(facts), href], env)))
      throw new Error(problem);
  },
  openFile: (path) => open('xdg-open', [path.startsWith('/') ? path : `./${path}`]),
});

const problems: Record<number, string> = {
  2: 'The file does not exist.',
  3: 'A program that is needed to open this is missing.',
};

const PATIENCE_MS = 5000;

/** Gives an empty text, or what went wrong. */
async function open(program: string, args: string[], env: NodeJS.ProcessEnv = {}): Promise<string> {
  try {
    const opener = spawn(program, args, {
      stdio: 'ignore',
      detached: true,
      env: { ...usersEnvironment(process.env), ...env },
    });
    // Some desktops keep the command running for as long as the program that it has started.
    const isUnderWay = delayWith(realClock, PATIENCE_MS).then((): [number] => [0]);
    const [code] = (await Promise.race([once(opener, 'exit'), isUnderWay])) as [number | null];
    return code === 0 ? '' : (problems[code ?? 0] ?? 'The desktop could not open this.');
  } catch (error) {
    return `The desktop offers no way to open this: ${errorMessage(error)}`;
  }
}
