import { type Desktop, PROMPT } from './desktop.ts';
import { type Place, PLACES } from './places.ts';
import type { Stroke } from './wire.ts';

const SANS = '15px system-ui, sans-serif';
const MONO = '14px ui-monospace, monospace';
const [INK, FAINT, ACCENT] = ['#1f2933', '#6b7683', '#2f6f5e'];

const box = (place: Place, color: string, radius = 0): Stroke => ({ kind: 'box', ...place, radius, color });
const text = (x: number, y: number, words: string, color: string, font = SANS, hasCaret = false): Stroke => ({
  kind: 'text',
  text: words,
  x,
  y,
  font,
  color,
  hasCaret,
});
const grown = ({ x, y, width, height }: Place, by: number): Place => ({
  x: x - by,
  y: y - by,
  width: width + 2 * by,
  height: height + 2 * by,
});

/** The clock shows seconds, so that a frozen picture is noticed. */
export const drawDesktop = (desktop: Desktop, nowMs: number): Stroke[] => [
  { kind: 'wallpaper', from: '#27506b', to: '#7fa891' },
  box({ ...PLACES.screen, height: 32 }, '#10181fcc'),
  text(16, 16, 'Applications', '#e8edf2', `600 ${SANS}`),
  text(608, 16, new Date(nowMs).toTimeString().slice(0, 8), '#e8edf2'),
  text(1204, 16, 'bot@box', '#b8c2cc'),
  ...drawBrowser(desktop),
  ...drawTerminal(desktop),
  box({ x: 522, y: 720, width: 236, height: 64 }, '#ffffff38', 18),
  ...(
    [
      ['#3d8bd4', 'W'],
      ['#20262e', '>_'],
      ['#e0a63c', 'F'],
      ['#c8604c', 'N'],
    ] as const
  ).flatMap(([color, mark], index) => [
    box({ x: 534 + index * 56, y: 730, width: 44, height: 44 }, color, 11),
    text(556 + index * 56 - mark.length * 6, 753, mark, '#fff', '700 20px ui-monospace, monospace'),
  ]),
];

function drawWindow(place: Place, title: string, ground: string, bar: string): Stroke[] {
  const { x, y, width } = place;
  return [
    box({ ...grown(place, 3), y: y + 2 }, '#00000030', 13),
    box(place, ground, 10),
    box({ x, y, width, height: 36 }, bar, 10),
    box({ x, y: y + 24, width, height: 12 }, bar),
    text(x + 16, y + 19, title, '#8793a0', '600 13px system-ui, sans-serif'),
    ...[0, 1, 2].map((n) =>
      box({ x: x + width - 28 - n * 22, y: y + 12, width: 12, height: 12 }, '#8793a080', 6),
    ),
  ];
}

function drawBrowser({ focus, typed, isSignedIn }: Desktop): Stroke[] {
  const { browser, button } = PLACES;
  const field = (name: 'email' | 'password', label: string, shown: string) => {
    const place = PLACES[name];
    return [
      text(place.x, place.y - 16, label, FAINT),
      box(grown(place, focus === name ? 2 : 1), focus === name ? ACCENT : '#cdd4db', 9),
      box(place, '#fff', 8),
      text(place.x + 14, place.y + 23, shown.slice(-36), INK, SANS, focus === name),
    ];
  };
  const form = isSignedIn
    ? [text(228, 320, `You are signed in as ${typed.email.slice(0, 26)}.`, FAINT)]
    : [
        ...field('email', 'E-mail', typed.email),
        ...field('password', 'Password', '•'.repeat(typed.password.length)),
      ];
  return [
    ...drawWindow(browser, 'Harbour Outfitters', '#fbfaf7', '#e6e9ed'),
    box({ x: browser.x, y: browser.y + 36, width: browser.width, height: 44 }, '#f1f3f5'),
    box({ x: browser.x + 16, y: browser.y + 44, width: browser.width - 32, height: 28 }, '#fff', 14),
    text(
      browser.x + 32,
      browser.y + 59,
      `outfitters.example.test/${isSignedIn ? 'account' : 'sign-in'}`,
      FAINT,
    ),
    text(228, 226, 'HARBOUR OUTFITTERS', ACCENT, '700 13px system-ui, sans-serif'),
    text(
      228,
      262,
      isSignedIn ? 'Welcome back' : 'Sign in to your account',
      INK,
      '600 26px system-ui, sans-serif',
    ),
    ...form,
    box(button, ACCENT, 8),
    text(button.x + 152, button.y + 24, isSignedIn ? 'Sign out' : 'Sign in', '#fff', `600 ${SANS}`),
  ];
}

function drawTerminal({ focus, typed, terminalLines }: Desktop): Stroke[] {
  const { terminal } = PLACES;
  const lines = [...terminalLines.map((line) => line.slice(0, 48)), (PROMPT + typed.terminal).slice(-47)];
  return [
    ...drawWindow(terminal, 'Terminal', '#14191f', '#232a33'),
    ...lines.map((line, index) =>
      text(
        terminal.x + 14,
        terminal.y + 58 + index * 21,
        line,
        line.startsWith(PROMPT) ? '#9fd8b4' : '#d5dbe1',
        MONO,
        focus === 'terminal' && index === lines.length - 1,
      ),
    ),
  ];
}
