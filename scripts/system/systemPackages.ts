import { spawnSync } from 'node:child_process';
import { findBrowserProgram } from '../../src/desktop-runtime/chromium/browserProgram.ts';
import { Problem } from './problem.ts';

/** A program or font that the system brings, and the Debian package that has it. */
export interface SystemProgram {
  packageName: string;
  isPresent(): boolean;
  /** The app also starts without it. */
  isOptional?: boolean;
}

const listed = new Intl.ListFormat('en');

const onPath = (program: string) => () => spawnSync('which', [program]).status === 0;

const browser: SystemProgram = {
  packageName: 'chromium',
  isPresent: () => findBrowserProgram(process.env) !== null,
};
/** A plain Debian has none, and draws emoji as empty boxes. */
const emojiFont: SystemProgram = {
  packageName: 'fonts-noto-color-emoji',
  isPresent: () => spawnSync('fc-list', [':lang=und-zsye']).stdout?.length > 0,
  isOptional: true,
};
const virtualDisplay: SystemProgram = { packageName: 'xvfb', isPresent: onPath('Xvfb') };
const sessionBus: SystemProgram = { packageName: 'dbus', isPresent: onPath('dbus-run-session') };
const keyring: SystemProgram = {
  packageName: 'gnome-keyring',
  isPresent: onPath('gnome-keyring-daemon'),
};

const windowManager: SystemProgram = { packageName: 'openbox', isPresent: onPath('openbox') };
const tools: SystemProgram[] = [
  { packageName: 'util-linux', isPresent: onPath('setpriv') },
  { packageName: 'dbus-bin', isPresent: onPath('dbus-send') },
  { packageName: 'bubblewrap', isPresent: onPath('bwrap') },
  { packageName: 'xdotool', isPresent: onPath('xdotool') },
  { packageName: 'x11-utils', isPresent: onPath('xprop') },
  { packageName: 'x11-xserver-utils', isPresent: onPath('xrandr') },
  { packageName: 'x11-xkb-utils', isPresent: onPath('setxkbmap') },
];

/** What the app itself needs. */
export const appPrograms = [browser, emojiFont];
/** What journeys and benchmarks need. */
export const testPrograms = [...appPrograms, virtualDisplay, sessionBus, keyring, windowManager, ...tools];

export function ensureSystemPrograms(...programs: SystemProgram[]): void {
  const absent = programs.filter((program) => !program.isPresent());
  if (absent.length === 0) return;
  const missing = absent.map((program) => program.packageName);
  if (missing.includes(browser.packageName) && process.env.TAMB_CHROMIUM)
    throw new Problem(`TAMB_CHROMIUM doesn’t name a program that can run: ${process.env.TAMB_CHROMIUM}`);

  const command = `apt-get install -y ${missing.join(' ')}`;
  const askForIt = `The system lacks ${listed.format(missing)}. Install what is missing, for instance with: sudo ${command}`;
  const giveUp = (why: string) => {
    if (!absent.every((program) => program.isOptional)) throw new Problem(why);
    console.warn(why);
  };
  if (process.getuid?.() !== 0 || !onPath('apt-get')()) return giveUp(askForIt);

  console.log(`Installing ${missing.join(', ')}…`);
  const isInstalled = ['apt-get update', command].every((line) => apt(line));
  if (!isInstalled) giveUp(`${askForIt}\nInstalling it automatically has just failed. See the output above.`);
}

function apt(line: string): boolean {
  const [program = '', ...args] = line.split(' ');
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  const run = spawnSync(program, args, { env, encoding: 'utf8' });
  if (run.status !== 0) console.error(run.stderr.trim());
  return run.status === 0;
}
