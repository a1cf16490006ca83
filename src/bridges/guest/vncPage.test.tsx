import { expect, onTestFinished, test, vi } from 'vitest';
import { createEvents } from '../../foundation/ports/listeners.ts';
import type { Value } from '../../foundation/ports/value.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { installVncPageBridge } from './vncPage.ts';

function openPage({ args = [] as string[], failing = '' } = {}) {
  const before = location.href;
  const observing = vi.spyOn(MutationObserver.prototype, 'observe');
  history.replaceState(null, '', '/vnc.html');
  document.body.innerHTML = '<textarea id="vnc-clipboard"></textarea>';
  const clock = createManualClock();
  const told = createEvents<string, [Value]>();
  const seen = { notes: [] as Value[][], inPage: [] as unknown[][], warnings: [] as string[], reads: 0 };
  const host = { clipboard: 'mine' };
  installVncPageBridge({
    clock,
    processOutput: { warn: (warning) => seen.warnings.push(warning) },
    installGuestBrowserBridge() {},
    getChannel: () => ({
      args,
      onTold: told.on,
      note: (...note) => seen.notes.push(note),
      async call(channel, value) {
        if (channel.endsWith('write')) host.clipboard = value as string;
        else seen.reads++;
        return host.clipboard;
      },
    }),
    getMainWorld: () => ({
      inPage(name, given) {
        if (name === failing) throw new Error('refused');
        seen.inPage.push([name, ...given]);
        return true;
      },
    }),
  });
  onTestFinished(() => {
    dispatchEvent(new Event('pagehide'));
    for (const observer of observing.mock.contexts) (observer as MutationObserver).disconnect();
    history.replaceState(null, '', before);
    document.documentElement.className = '';
    document.body.replaceChildren();
  });
  return {
    clock,
    seen,
    host,
    field: document.querySelector('textarea')!,
    tell: (what: 'interactive' | 'input' | 'visible', isOn: boolean) => told.tell(`tamb:vnc-${what}`, isOn),
    asked: (name: string) => seen.inPage.filter(([asked]) => asked === name).map(([, first]) => first),
    press: (init: KeyboardEventInit) => dispatchEvent(new KeyboardEvent('keydown', init)),
    async pass(...states: string[]) {
      for (const state of states) document.documentElement.className = state && `vnc-${state}`;
      await clock.advance(0);
    },
  };
}

test('files that fail to load are reported once for each kind', async () => {
  const { seen } = openPage();
  for (const kind of ['script', 'script', 'img'])
    document.body.appendChild(document.createElement(kind)).dispatchEvent(new Event('error'));
  dispatchEvent(new Event('error'));
  const told = seen.notes.filter(([channel]) => channel === 'tamb:vnc-asset-fail');
  expect(told.map(([, asset]) => asset)).toEqual(['script', 'image']);
});

test('the clipboard is shared only while the user is in control, and nothing comes back as an echo', async () => {
  const { clock, seen, host, field, tell, asked } = openPage();
  field.value = 'the Bot’s';
  dispatchEvent(new Event('focus'));
  await clock.advance(1000);
  expect([seen.reads, host.clipboard]).toEqual([0, 'mine']);

  tell('interactive', true);
  dispatchEvent(new Event('mousedown'));
  await clock.advance(1000);
  expect([seen.reads, host.clipboard, field.value]).toEqual([1, 'mine', 'mine']);
  field.value = 'copied';
  await clock.advance(500);
  dispatchEvent(new Event('focus'));
  await clock.advance(0);
  expect([host.clipboard, asked('paste')]).toEqual(['copied', ['mine']]);

  await clock.advance(200);
  host.clipboard = 'secret';
  dispatchEvent(new Event('focus'));
  tell('input', false);
  field.value = 'later';
  await clock.advance(1000);
  expect([host.clipboard, asked('paste')]).toEqual(['secret', ['mine']]);
});

test('a user who only watches gets the full frame rate, but can’t type', async () => {
  const { clock, seen, tell, asked, press } = openPage({ args: ['--tamb-mac-keys'] });
  const type = () => [{ key: 'ArrowUp' }, { key: 'c', metaKey: true }].forEach(press);
  tell('interactive', true);
  type();
  tell('input', false);
  type();
  tell('visible', false);
  await clock.advance(0);
  expect(seen.notes).toEqual([['tamb:vnc-arrow-key', 'ArrowUp']]);
  expect(asked('pressChord')).toEqual([['Control', 'c']]);
  expect([asked('setFrameMode'), asked('holdFrames')]).toEqual([
    ['idle', 'interactive'],
    [false, true],
  ]);
  expect([asked('removeBeacon').length, clock.pendingMs()]).toEqual([1, []]);
});

test.each([
  [
    ['connecting', 'connected', 'disconnecting', '', 'connecting', 'connected'],
    'rfb_connect rfb_disconnect reconnect',
    0,
  ],
  [['connecting', 'connected', '', 'connecting', ''], 'rfb_connect rfb_disconnect!', 0],
  [['connecting', '', 'connecting', ''], '', 1],
])('the states %j are reported as "%s", with %i retries', async (states, reports, retries) => {
  const { seen, asked, pass } = openPage();
  await pass(...states);
  const told = seen.notes.map(([, text]) => JSON.parse(text as string) as { phase: string; clean: boolean });
  expect(told.map(({ phase, clean }) => phase + (clean ? '' : '!')).join(' ')).toBe(reports);
  expect(asked('connectAgain')).toHaveLength(retries);
});

test('a feature that fails only logs a warning, and the others go on', async () => {
  const { clock, seen, tell, asked } = openPage({ failing: 'paste' });
  tell('interactive', true);
  await clock.advance(0);
  expect([seen.warnings, asked('installBeacon').length]).toEqual([['vnc clipboard paste failed'], 1]);
});
