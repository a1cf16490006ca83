import { expect, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { frameAddressOf } from '../../foundation/frames/contentFrames.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { attachTambCanvasLinkGate } from './canvasLinkGate.ts';
import { guardTambMainWindowNavigation } from './navigationGuard.ts';
import { createOpenOutside } from './openOutside.ts';

const app = 'https://app.tamb.invalid/main/index.html';
const frameOf = (address: string, id = 'a'.repeat(24)) => frameAddressOf(address, id);
const canvas = frameOf('tamb-canvas://canvas/1?theme=dark');
const site = 'https://site.example/';

async function openGuarded() {
  const { runtime, page, settled } = createRuntimeDouble();
  const window = runtime.windows.open({ title: 'Main', content: { width: 800, height: 600 }, page: {} });
  const opened: string[] = [];
  guardTambMainWindowNavigation(window.page, (url) => opened.push(url));
  await window.page.load(app);
  return { hands: page(window.page), opened, settled };
}

test.each([
  ['its own document', `${app}#chat`, 'stays'],
  ['another page of the app', 'https://app.tamb.invalid/gallery/index.html', 'outside'],
  ['a site', site, 'outside'],
])('the app’s window, led to %s: $2', async (_, url, expected) => {
  const { hands, opened } = await openGuarded();
  expect(hands.follow(url)).toBe(expected === 'stays');
  expect(opened).toEqual(expected === 'outside' ? [url] : []);
});

test.each([
  ['an empty frame takes a canvas', 'about:blank', canvas, 'stays'],
  ['a canvas loads again', canvas, canvas, 'stays'],
  ['a canvas turns into another canvas', canvas, frameOf('tamb-canvas://canvas/2'), 'refused'],
  ['a canvas turns into an app', canvas, frameOf('tamb-mcp-app://app/1'), 'refused'],
  ['a canvas leads outside', canvas, site, 'refused'],
  ['a frame takes the app itself', 'about:blank', app, 'refused'],
  ['an empty frame takes a site', 'about:blank', site, 'refused'],
  ['a link in a text that the page shows', 'about:srcdoc', site, 'outside'],
])('in a frame, %s: $3', async (_, frameUrl, url, expected) => {
  const { hands, opened } = await openGuarded();
  expect(hands.follow(url, { isMainFrame: false, frameUrl })).toBe(expected === 'stays');
  expect(opened).toEqual(expected === 'outside' ? [url] : []);
});

test.each([
  [
    'mailto:a@b.example?subject=Hi%20there&Attach=/etc/passwd&cc=c@d',
    'mailto:a@b.example?subject=Hi%20there&cc=c@d',
  ],
  ['mailto:a@b.example?%61ttachment=/etc/passwd#&attach=/etc/passwd', 'mailto:a@b.example'],
  ['mailto:a@b.example&attach=x?body=?attach=y', 'mailto:a@b.example%26attach%3Dx?body=%3Fattach%3Dy'],
])('a mail link can’t attach a file: %s', async (url, opened) => {
  const openUrl = vi.fn(async () => {});
  await createOpenOutside({ platform: 'linux' }, openUrl)(url);
  expect(openUrl).toHaveBeenCalledWith(opened);
});

test.each([
  ['https://site.example/a?b#c', 'linux', true],
  ['http://site.example/', 'linux', true],
  ['mailto:ada@mail.example', 'linux', true],
  ['tel:+431234', 'linux', true],
  ['maps:?q=Linz', 'darwin', true],
  ['maps:?q=Linz', 'linux', false],
  ['file:///usr/bin/reboot', 'linux', false],
  ['FILE:///etc/passwd', 'linux', false],
  ['steam://run/1', 'linux', false],
  ['javascript:alert(1)', 'linux', false],
  ['--help', 'linux', false],
] as const)('%s on %s reaches the desktop: %s', async (url, platform, isOpened) => {
  const { runtime, seen } = createRuntimeDouble({ facts: { platform } });
  const open = createOpenOutside(runtime.facts, runtime.system.openUrl)(url);
  if (isOpened) await open;
  else await expect(open).rejects.toThrow('addresses only');
  expect(seen.openedUrls).toHaveLength(isOpened ? 1 : 0);
});

test('only a canvas can open a link, once for each gesture of the user', async () => {
  const { runtime, page } = createRuntimeDouble();
  const window = runtime.windows.open({ title: 'Main', content: { width: 800, height: 600 }, page: {} });
  const hands = page(window.page);
  const clock = createManualClock();
  const opened: string[] = [];
  const open = attachTambCanvasLinkGate(window.page, (url) => opened.push(url), clock);
  const click = () => hands.input({ kind: 'pointer', phase: 'up', button: 0, at: { x: 1, y: 1 } });
  const press = (key: string, isRepeat = false) => {
    const modifiers = { control: false, meta: false, alt: false, shift: false };
    hands.input({ kind: 'key', key: { phase: 'down', key, code: key, isRepeat, ...modifiers } });
  };
  hands.focusFrame(canvas);

  open('no gesture');
  press('Escape');
  press('Enter', true);
  open('no request');
  click();
  await clock.advance(5000);
  open('click');
  open('the same click');
  press('Enter');
  await clock.advance(5001);
  open('too late');
  hands.focusFrame(frameOf('tamb-visualization://1'));
  click();
  open('from a place without links');
  hands.focusFrame(null);
  open('from nowhere');
  expect(opened).toEqual(['click']);
});
