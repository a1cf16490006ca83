import { expect, test } from 'vitest';
import type { KeyInput } from '../../../desktop-runtime/contract/pages.ts';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { attachWindowInput, type WindowInputCore } from './attachWindowInput.ts';
import { createHistoryInputTracker } from './historyInput.ts';
import { createHostInputRouter } from './hostInput.ts';
import { windowShortcutOf } from './keyChords.ts';

const keyOf = (chord: string): KeyInput => {
  const parts = chord.split('+');
  const key = parts.pop()!;
  const has = (name: string) => parts.includes(name);
  return {
    phase: 'down',
    key,
    code: '',
    isRepeat: false,
    control: has('ctrl'),
    meta: has('meta'),
    alt: has('alt'),
    shift: has('shift'),
  };
};

test.each([
  ['linux', 'F11', 'fullscreen'],
  ['linux', 'F12', 'toggledevtools'],
  ['linux', 'ctrl+shift+I', 'toggledevtools'],
  ['linux', 'ctrl+shift+alt+I', null],
  ['linux', 'ctrl+r', 'reload'],
  ['linux', 'ctrl+shift+R', null],
  ['linux', 'ctrl+alt+r', null],
  ['linux', 'ctrl+shift+Q', 'quit'],
  ['linux', 'meta+q', null],
  ['darwin', 'meta+q', 'quit'],
  ['darwin', 'ctrl+q', null],
  ['darwin', 'meta+ctrl+f', 'fullscreen'],
  ['darwin', 'meta+alt+i', 'toggledevtools'],
] as const)('on %s, %s means %s', (platform, chord, action) => {
  expect(windowShortcutOf(keyOf(chord), platform)).toBe(action);
  expect(windowShortcutOf({ ...keyOf(chord), phase: 'up' }, platform)).toBeNull();
});

test('the host’s keys act on the window where they are pressed, and zoom stays within bounds', async () => {
  const { runtime, page, settled } = createRuntimeDouble({ facts: { isPackaged: false } });
  const open = () => runtime.windows.open({ title: '', content: { width: 800, height: 600 }, page: {} });
  const [main, own] = [open(), open()];
  await settled();
  const factors: number[] = [];
  const reloaded: unknown[] = [];
  const router = createHostInputRouter({
    platform: 'linux',
    getMainWindow: () => main,
    emitZoomFactorChanged: (factor) => factors.push(factor),
    reloadDocument: (window) => reloaded.push(window),
    canUseDevTools: () => false,
    shouldCloseOpenDevTools: () => true,
    quitApp() {},
  });
  for (const window of [main, own]) router.attachChordForwarding(window);
  const { press } = page(own.page);
  expect(press(keyOf('a'))).toBe(false);
  expect(press(keyOf('F11'))).toBe(true);
  press(keyOf('ctrl+r'));
  await settled();
  expect([main.state.isFullScreen, own.state.isFullScreen, reloaded]).toEqual([false, true, [own]]);

  for (let time = 0; time < 12; time++) expect(press(keyOf('ctrl+='))).toBe(true);
  expect([main.page.zoom, own.page.zoom]).toEqual([1, 2]);
  press(keyOf('ctrl+0'));
  expect([factors[0], factors[1], ...factors.slice(-2)]).toEqual([1.1, 1.2, 2, 1]);

  press(keyOf('F12'));
  expect(own.page.tools?.isOpen).toBe(false);
  main.page.tools?.open();
  router.enforceDevToolsGate();
  expect(main.page.tools?.isOpen).toBe(false);
});

test('one press of a side button goes back once, however many events report it', async () => {
  const clock = createManualClock();
  const linux = createHistoryInputTracker(true, clock);
  expect(linux.consumeMouse('down', -1)).toBe(true);
  expect([linux.consumeMouse('down', -1), linux.consumeGuest(-1)]).toEqual([false, false]);
  expect([linux.consumeCommand(-1), linux.consumeCommand(-1)]).toEqual([false, false]);
  expect(linux.consumeMouse('up', -1)).toBe(false);

  await clock.advance(40);
  expect(linux.consumeSwipe(-1)).toBe(false);
  expect(linux.consumeSwipe(-1)).toBe(true);
  linux.consumeMouse('down', 1);
  linux.consumeMouse('up', 1);
  await clock.advance(60);
  expect(linux.consumeSwipe(1)).toBe(true);
  expect([linux.consumeCommand(1), linux.consumeGuest(1), linux.consumeCommand(1)]).toEqual([
    true,
    false,
    false,
  ]);
});

test('the main window’s page alone hears of its buttons, keys and gestures', async () => {
  const { runtime, page, guest, settled } = createRuntimeDouble();
  const window = runtime.windows.open({
    title: 'Main',
    content: { width: 800, height: 600 },
    page: { mayEmbedGuests: true },
  });
  const told: unknown[] = [];
  attachWindowInput({
    runtime,
    mainWindows: { current: () => window, onChanged: () => () => {} },
    emitToPages: (...event: unknown[]) => told.push(event),
    emitToPage: (to: unknown, ...event: unknown[]) => to === window.page && told.push(event),
    clock: createManualClock(),
  } as unknown as WindowInputCore);
  const hands = page(window.page);
  hands.input({ kind: 'scroll', phase: 'began' });
  hands.press(keyOf('BrowserForward'));
  hands.press({ ...keyOf('BrowserForward'), isRepeat: true });
  hands.press(keyOf('BrowserForward'));
  hands.input({ kind: 'pointer', phase: 'down', button: 3, at: { x: 1, y: 1 } });
  runtime.guests.judgeAttach(window.page, (options) => options);
  const { bridge } = guest(
    runtime.guests.attach(window.page, { url: 'https://box.example', partition: 'own' })!,
  );
  bridge.note('tamb:guest-history-input', { direction: -1 });
  bridge.note('tamb:guest-history-input', { direction: 1 });
  await settled();
  expect(told).toEqual([
    ['scroll-gesture', { phase: 'began' }],
    ['mouse-history-navigation', { direction: 1 }],
    ['mouse-history-navigation', { direction: 1 }],
    ['mouse-history-navigation', { direction: -1 }],
    ['mouse-history-navigation', { direction: 1 }],
  ]);
});
