import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { QuickChatEvents } from '../../../contracts/bridges/quickChat.ts';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createDesktopSpotlight } from './quickChat.ts';
import { boundsAtCursor, openQuickChatWindow } from './quickChatWindow.ts';
import { createSpotlightSettingsStore, DEFAULT_SETTINGS } from './quickChatSettings.ts';

let folder = '';
const file = () => join(folder, 'quick-chat.json');
beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), 'quick-chat-'))));
afterEach(() => rmSync(folder, { recursive: true }));

const KEYS = 'Control+Alt+J';

async function openSpotlight({ takenKeys = [] as string[], closesFirst = false } = {}) {
  writeFileSync(file(), JSON.stringify({ version: 1, isEnabled: true, shortcut: KEYS }));
  const double = createRuntimeDouble({ world: { takenKeys } });
  const { runtime, system, settled } = double;
  const clock = createManualClock();
  const captureMessage = vi.fn();
  const told: [string, unknown][] = [];
  let hasAccount = true;
  const spotlight = createDesktopSpotlight({
    isGateOn: () => true,
    hasAccount: () => hasAccount,
    settingsStore: createSpotlightSettingsStore(file(), { captureMessage }),
    shortcuts: runtime.system.shortcuts,
    boundsAtCursor: () => boundsAtCursor(runtime.system),
    openWindow: (content) =>
      openQuickChatWindow({ runtime, bridge: '', background: '#000000', content, prepare() {} }),
    openAgentChat() {},
    emit: <Event extends keyof QuickChatEvents>(event: Event, payload: QuickChatEvents[Event]) =>
      void told.push([event, payload]),
    clock,
  });
  await spotlight.revalidate();
  if (closesFirst) runtime.windows.all()[0]!.destroy();
  await settled();
  spotlight.setReady(true);
  await spotlight.revalidate();
  const [window] = runtime.windows.all();
  return {
    windows: runtime.windows,
    spotlight,
    clock,
    told,
    window: window!,
    captureMessage,
    async press() {
      system.pressShortcut(KEYS);
      await settled();
    },
    settled,
    async signOut() {
      hasAccount = false;
      await spotlight.revalidate();
      await settled();
    },
  };
}

test('dismissing an earlier showing doesn’t hide a later one, and a page that hangs is hidden anyway', async () => {
  const { spotlight, clock, told, window, press, settled } = await openSpotlight();
  expect(window.state.isShown).toBe(false);
  await press();
  expect([window.state.isShown, told.at(-1)]).toEqual([true, ['presented', { presentationId: 1 }]]);
  await press();
  expect(told.at(-1)).toEqual(['dismiss-requested', { presentationId: 1 }]);
  spotlight.dismiss(1);
  await press();
  spotlight.dismiss(1);
  await settled();
  expect(window.state.isShown).toBe(true);

  await press();
  await clock.advance(1000);
  await settled();
  expect(window.state.isShown).toBe(false);
});

test('a page that asks to be hidden is told which showing to dismiss, as it may not know that yet', async () => {
  const { spotlight, told, window, press } = await openSpotlight();
  spotlight.requestDismiss();
  await press();
  expect(window.state.isShown).toBe(true);
  spotlight.requestDismiss();
  expect(told.slice(-2)).toEqual([
    ['presented', { presentationId: 1 }],
    ['dismiss-requested', { presentationId: 1 }],
  ]);
});

test('the window keeps its width if its content grows while it appears', async () => {
  const { spotlight, told, window, press, settled } = await openSpotlight();
  const { width } = window.state.content;
  // As the browser does with a window that it has never shown.
  window.setContent({ x: 0, y: 0, width: 1050, height: 700 });
  await settled();
  // The page measures itself once it hears that it is shown, before the window has its place.
  vi.spyOn(told, 'push').mockImplementationOnce(() => {
    spotlight.setHeight(80);
    return 0;
  });
  await press();
  expect(window.state.content).toMatchObject({ width, height: 80 });
});

test('the shortcut is held only if it is free, and released while another is recorded or after sign-out', async () => {
  const taken = await openSpotlight({ takenKeys: [KEYS] });
  expect(taken.spotlight.holdsKeys()).toBe(false);
  expect(await taken.spotlight.readSettings()).toMatchObject({ isShortcutTaken: true });

  const { spotlight, press, signOut, window } = await openSpotlight();
  spotlight.setRecording(true);
  await spotlight.revalidate();
  expect(spotlight.holdsKeys()).toBe(false);
  expect(await spotlight.readSettings()).toMatchObject({ isShortcutTaken: false });
  // With a single letter as the shortcut, that letter could no longer be typed anywhere.
  expect(await spotlight.change({ shortcut: 'Shift+A' })).toBeNull();
  spotlight.setRecording(false);
  await spotlight.revalidate();
  await press();
  await signOut();
  expect([spotlight.holdsKeys(), window.state.isShown]).toEqual([false, false]);
});

test('a window that is closed while it opens is replaced by another, which keeps the shortcut', async () => {
  const { spotlight, window, press } = await openSpotlight({ closesFirst: true });
  await press();
  expect([spotlight.holdsKeys(), window.state.isShown]).toEqual([true, true]);
});

test('closing the window only hides it, and the next press of the shortcut shows it again', async () => {
  const { spotlight, told, window, press, settled } = await openSpotlight();
  await press();
  window.close();
  expect(told.at(-1)).toEqual(['dismiss-requested', { presentationId: 1 }]);
  spotlight.dismiss(1);
  await settled();
  expect([window.isGone, window.state.isShown]).toEqual([false, false]);
  await press();
  expect(window.state.isShown).toBe(true);
});

test('a destroyed window is replaced at once, so that the next press can show it', async () => {
  const { windows, window, press, settled } = await openSpotlight();
  await press();
  window.destroy();
  await settled();
  const [next] = windows.all();
  expect(next?.state.isShown).toBe(false);
  await press();
  expect(next?.state.isShown).toBe(true);
});

test('settings that can’t be read are reported, missing ones aren’t, and a failed save changes nothing', async () => {
  const captureMessage = vi.fn();
  const store = createSpotlightSettingsStore(file(), { captureMessage });
  expect(await store.load()).toEqual(DEFAULT_SETTINGS);
  expect(captureMessage).not.toHaveBeenCalled();
  writeFileSync(file(), '{"version":1,"isEnabled":true}');
  expect(await store.load()).toEqual(DEFAULT_SETTINGS);
  rmSync(file());
  mkdirSync(file());
  expect(await store.load()).toEqual(DEFAULT_SETTINGS);
  expect(await store.save(DEFAULT_SETTINGS)).toBe(false);
  expect(captureMessage.mock.calls.map(([message]) => message)).toEqual([
    'tamb spotlight settings parse failed: schema validation failed',
    expect.stringContaining('settings read failed: '),
    expect.stringContaining('settings write failed: '),
  ]);
});
