import { act } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { sanitizeCustomHotkeys } from './appHotkeys.ts';
import { validateHotkeyOrSequence } from './chord.ts';
import { HotkeyBoundary, useAppHotkey, useAppHotkeys } from './HotkeyBoundary.tsx';
import type { Platform } from './keys.ts';
import { matchChord } from './matchChord.ts';
import { HotkeyRegistry } from './registry.ts';

interface Press extends KeyboardEventInit {
  altGraph?: boolean;
}

function press(key: string, { altGraph = false, ...init }: Press = {}, type = 'keydown') {
  const event = new KeyboardEvent(type, { key, bubbles: true, cancelable: true, ...init });
  event.getModifierState = (name) => name === 'AltGraph' && altGraph;
  return event;
}

const altGr = { altGraph: true, ctrlKey: true, altKey: true };
const matches: [what: string, hotkey: string, event: KeyboardEvent, score: number, platform?: Platform][] = [
  ['a letter typed with Shift', 'A', press('A', { shiftKey: true }), 0],
  ['a sign typed with Shift', '?', press('?', { shiftKey: true }), 2],
  ['a plus sign', 'Control++', press('+', { ctrlKey: true }), 2],
  ['a Cyrillic letter by its place', 'Control+S', press('ы', { ctrlKey: true, code: 'KeyS' }), 1],
  ['another Latin letter by its place', 'Control+Q', press('a', { ctrlKey: true, code: 'KeyQ' }), 0],
  ['a physical key', 'Control+[KeyS]', press('ы', { ctrlKey: true, code: 'KeyS' }), 3],
  ['AltGr with an arrow on Windows', 'Control+Alt+Left', press('ArrowLeft', altGr), 3, 'windows'],
  ['a character that AltGr writes', '€', press('€', altGr), 2, 'windows'],
  ['Control+Alt for a character that AltGr writes', 'Control+Alt+€', press('€', altGr), 0, 'windows'],
  ['a letter while a word is composed', 'K', press('k', { isComposing: true }), 0],
  ['Escape while a word is composed', 'Escape', press('Escape', { isComposing: true }), 3],
  ['Command on a Mac', 'Mod+K', press('k', { metaKey: true }), 3, 'mac'],
];

test.each(matches)('a hotkey matches %s with the score $3', (_, hotkey, event, score, platform = 'linux') => {
  expect(matchChord(event, hotkey, platform).score).toBe(score);
});

test('says what is wrong with a shortcut', () => {
  const problemsOf = (hotkey: string | string[]) => validateHotkeyOrSequence(hotkey).errors;
  expect(problemsOf(['G', 'Hyper+K'])).toEqual(["Step 2: Unknown modifier: 'Hyper'"]);
  expect(problemsOf('Control++K')).toEqual(['Invalid hotkey format: empty parts detected']);
  expect(problemsOf('[Foo]')).toHaveLength(1);
  expect(validateHotkeyOrSequence('Blink')).toMatchObject({ valid: true, warnings: [expect.any(String)] });
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const kept = sanitizeCustomHotkeys(
    { search: 'Mod+K', send: 'Enter' },
    { search: 'F3', send: 7, gone: 'X' },
  );
  expect(kept).toEqual({ search: 'F3' });
  expect(warn).toHaveBeenCalledTimes(2);
});

function startRegistry() {
  const clock = createManualClock();
  const registry = new HotkeyRegistry(clock);
  onTestFinished(() => registry.destroy());
  const fired: string[] = [];
  const on = (
    name: string,
    ...[hotkey, options]: [string | string[], Parameters<typeof registry.register>[2]?]
  ) =>
    registry.register(hotkey, () => fired.push(name), {
      conflictBehavior: 'allow',
      platform: 'linux',
      ...options,
    });
  const send = (event: KeyboardEvent, target: EventTarget = document.body) => {
    target.dispatchEvent(event);
    return { fired: fired.splice(0), isPrevented: event.defaultPrevented };
  };
  return { clock, registry, on, send };
}

test('a shortcut goes to the scope activated last, and an exclusive scope blocks the others', () => {
  const { registry, on, send } = startRegistry();
  on('page', 'K', { preventDefault: 'always' });
  on('panel', 'K', { scope: 'panel' });
  on('list', 'K', { scope: 'list' });
  registry.activateScope('panel');
  const leaveList = registry.activateScope('list', { parent: 'panel' });
  expect(send(press('k')).fired).toEqual(['list']);
  leaveList();
  expect(send(press('k')).fired).toEqual(['panel']);

  const leaveDialog = registry.activateScope('dialog', { exclusive: true });
  // Nothing fires, and the browser doesn't get the key either.
  expect(send(press('k'))).toEqual({ fired: [], isPrevented: true });
  leaveDialog();
  registry.activateScope('dialog', { exclusive: { allow: ['global'] } });
  expect(send(press('k')).fired).toEqual(['page']);
});

test('a key sequence fires only if its keys follow within a second, with no other key between', async () => {
  const { clock, on, send } = startRegistry();
  on('top', ['G', 'G']);
  const steps: [waitMs: number, key: string, fired: string[]][] = [
    [0, 'g', []],
    [1000, 'g', ['top']],
    [0, 'g', []],
    [1001, 'g', []],
    [0, 'x', []],
    [0, 'g', []],
    [0, 'g', ['top']],
  ];
  for (const [waitMs, key, fired] of steps) {
    await clock.advance(waitMs);
    expect(send(press(key)).fired).toEqual(fired);
  }
});

test('holding a key fires its shortcut once, and fields and buttons keep the keys they need', () => {
  const { registry, on, send } = startRegistry();
  const { id } = on('mute', 'M', { requireReset: true });
  on('play', 'Space');
  const held = [press('m'), press('m', { repeat: true }), press('m', {}, 'keyup'), press('m')];
  expect(held.map((event) => send(event).fired.length)).toEqual([1, 0, 0, 1]);
  // Another window had the focus when the key was released.
  expect(send(press('m')).fired).toEqual(['mute']);

  const [field, button] = ['input', 'button'].map((tag) =>
    document.body.appendChild(document.createElement(tag)),
  );
  expect(send(press('m'), field)).toEqual({ fired: [], isPrevented: false });
  expect(send(press(' '), button).fired).toEqual([]);
  expect(send(press(' ')).fired).toEqual(['play']);
  expect([registry.triggerRegistration(id), registry.triggerRegistration('gone')]).toEqual([true, false]);
});

test('a shortcut replaces another one with the same keys, even if they are written differently', () => {
  const { on, send } = startRegistry();
  on('old', 'Mod+K');
  on('new', 'Control+k', { conflictBehavior: 'replace' });
  expect(send(press('k', { ctrlKey: true })).fired).toEqual(['new']);
});

test('a shortcut of the app listens to the keys that people have chosen for it', async () => {
  const told: unknown[] = [];
  let store: ReturnType<typeof useAppHotkeys>['store'] = null;
  function Search() {
    ({ store } = useAppHotkeys());
    useAppHotkey('search', ({ key }) => told.push(key));
    return null;
  }
  await mount(
    <HotkeyBoundary
      appHotkeys={{ search: 'F3' }}
      customHotkeys={{ search: 'F4' }}
      onCustomHotkeysChange={(chosen) => told.push(chosen)}
    >
      <Search />
    </HotkeyBoundary>,
  );
  const send = () => act(async () => ['F3', 'F4'].map((key) => document.body.dispatchEvent(press(key))));
  await send();
  await act(async () => store!.setCustomHotkey('search', null));
  await send();
  expect(told).toEqual(['F4', {}, 'F3']);
});
