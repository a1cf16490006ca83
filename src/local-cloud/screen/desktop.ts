import { isInside, PLACES } from './places.ts';

export type Field = 'email' | 'password' | 'terminal';

/** A browser at a shop's sign-in page, which is what a Bot hands over for, and a terminal beside it. */
export interface Desktop {
  focus: Field;
  typed: Record<Field, string>;
  isSignedIn: boolean;
  terminalLines: string[];
  clipboard: string;
  holdsControl: boolean;
}

export const createDesktop = (): Desktop => ({
  focus: 'terminal',
  typed: { email: '', password: '', terminal: '' },
  isSignedIn: false,
  terminalLines: [`${PROMPT}ls`, FILES, `${PROMPT}help`, ...HELP],
  clipboard: '',
  holdsControl: false,
});

export const PROMPT = 'bot@box:~$ ';
const FILES = 'Downloads  notes.md  orders.csv';
const HELP = [
  'echo, ls, clear',
  'copy TEXT   into the clipboard',
  'freeze      stop answering',
  'drop        cut the connection',
];
const KEPT_LINES = 17;
const LONGEST_TEXT = 200;

/** What a command does to the connections. */
export type Disturbance = 'freeze' | 'drop';

export function click(desktop: Desktop, point: { x: number; y: number }): void {
  const field = (['terminal', 'email', 'password'] as const).find((name) => isInside(point, PLACES[name]));
  if (field) desktop.focus = field;
  else if (isInside(point, PLACES.button)) submit(desktop);
}

export function pressKey(desktop: Desktop, key: string, isDown: boolean): Disturbance | null {
  const { focus, typed } = desktop;
  const write = (text: string) => (typed[focus] = text.slice(0, LONGEST_TEXT));
  if (key === 'Control') desktop.holdsControl = isDown;
  if (!isDown) return null;
  if (desktop.holdsControl) {
    if (key.toLowerCase() === 'v') write(typed[focus] + desktop.clipboard.replaceAll('\n', ' '));
    if (key.toLowerCase() === 'c' && focus !== 'password') desktop.clipboard = typed[focus];
  } else if (key === 'Enter' && focus === 'terminal') return runCommand(desktop);
  else if (key === 'Enter') submit(desktop);
  else if (key === 'Tab') desktop.focus = NEXT_FIELD[focus];
  else if (key === 'Backspace') write(typed[focus].slice(0, -1));
  else if (Array.from(key).length === 1) write(typed[focus] + key);
  return null;
}

const NEXT_FIELD: Readonly<Record<Field, Field>> = {
  email: 'password',
  password: 'terminal',
  terminal: 'email',
};

function submit(desktop: Desktop): void {
  const { typed, isSignedIn } = desktop;
  desktop.isSignedIn = !isSignedIn && typed.email !== '' && typed.password !== '';
  typed.password = '';
}

function runCommand(desktop: Desktop): Disturbance | null {
  const line = desktop.typed.terminal;
  const [command = '', ...words] = line.trim().split(/\s+/);
  const answers = new Map([
    ['help', HELP],
    ['ls', [FILES]],
    ['echo', [words.join(' ')]],
    ...['', 'copy', 'clear', 'freeze', 'drop'].map((silent): [string, string[]] => [silent, []]),
  ]);
  const printed = [PROMPT + line, ...(answers.get(command) ?? [`${command}: command not found`])];
  desktop.typed.terminal = '';
  desktop.terminalLines =
    command === 'clear' ? [] : [...desktop.terminalLines, ...printed].slice(-KEPT_LINES);
  if (command === 'copy') desktop.clipboard = words.join(' ');
  return command === 'freeze' || command === 'drop' ? command : null;
}
