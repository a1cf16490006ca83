import { act } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { BotMark } from './BotMark.tsx';
import { BotMascot } from './BotMascot.tsx';
import { followPointer, trackMarkGaze } from './engine/pointer.ts';

const appearance = { ink: '#9386f2', cutout: false };
let frames: FrameRequestCallback[] = [];
let now = 0;

/** Paints up to this many frames, as long as something requests them. */
const paint = (count: number) =>
  act(async () => {
    for (let k = 0; k < count; k++) {
      now += 1000 / 60;
      for (const frame of frames.splice(0)) frame(now);
    }
  });

beforeEach(() => {
  frames = [];
  vi.stubGlobal('IntersectionObserver', undefined);
  vi.spyOn(globalThis, 'requestAnimationFrame').mockImplementation((frame) => frames.push(frame));
  vi.spyOn(globalThis, 'cancelAnimationFrame').mockImplementation((id) => void frames.splice(id - 1, 1));
  return () => vi.unstubAllGlobals();
});

test('a Bot moves without rebuilding its drawing, and its marks move along in their own colours', async () => {
  const view = (isShown: boolean) => (
    <>
      {isShown && <BotMascot id="one" body="flower" appearance={appearance} size={64} state="excited" />}
      <BotMark sourceId="one" ink="#3fa266" />
    </>
  );
  const { container, render } = await mount(view(true));
  const [bot, mark] = [...container.querySelectorAll('svg')];
  const before = bot!.outerHTML;
  await paint(60);
  expect([...container.querySelectorAll('svg')]).toEqual([bot, mark]);
  expect(bot!.outerHTML).not.toBe(before);

  const shapes = ({ outerHTML }: Element) => [...outerHTML.matchAll(/ d="([^"]*)"/g)].map(([, d]) => d);
  expect(shapes(mark!)).toEqual(shapes(bot!));
  expect(mark!.outerHTML).toContain('var(--tamb-mark-ink, #9386f2)');

  await render(view(false));
  expect(container.querySelector('svg')).toBeNull();
  expect(frames, 'nobody is left to move').toHaveLength(0);
});

test('a Bot stops animating when it isn’t playing, except to change its shape', async () => {
  const view = (isPlaying: boolean, body: 'star' | 'egg' = 'star') => (
    <BotMascot body={body} appearance={appearance} size={64} isPlaying={isPlaying} />
  );
  const { render } = await mount(view(true));
  await paint(60);
  expect(frames).toHaveLength(1);
  await render(view(false));
  await paint(60);
  expect(frames).toHaveLength(0);
  await render(view(false, 'egg'));
  expect(frames).toHaveLength(1);
  await paint(90);
  expect(frames).toHaveLength(0);
});

test('Bots without an id never share the ids of their drawings', async () => {
  const { container } = await mount(
    <>
      <BotMascot body="blob" appearance={appearance} size={20} isStatic />
      <BotMascot body="blob" appearance={appearance} size={20} isStatic />
    </>,
  );
  const ids = [...container.querySelectorAll('[id]')].map(({ id }) => id);
  expect(new Set(ids).size).toBe(ids.length);
  for (const id of ids) expect(id).toMatch(/^motion-[\w-]+$/);
  expect(frames).toHaveLength(0);
});

test('a mark is told only when its gaze changes, and looks ahead once the pointer isn’t followed', () => {
  const heard: unknown[] = [];
  const stop = followPointer(document.createElement('span'), (gaze) => heard.push(gaze));
  const move = (clientX: number) => document.dispatchEvent(new PointerEvent('pointermove', { clientX }));
  move(50);
  move(50.01);
  expect(heard).toEqual([{ x: 1, y: 0 }]);
  stop();
  move(-50);
  expect(heard).toEqual([{ x: 1, y: 0 }, null]);
});

test('the mark in a region watches the pointer only while that is over the region', () => {
  const region = document.createElement('div');
  region.innerHTML = '<span class="tamb-orvo-bot-mark"></span>';
  const heard: unknown[] = [];
  const stop = trackMarkGaze(region, (gaze) => heard.push(gaze));
  document.dispatchEvent(new PointerEvent('pointermove', { clientX: 50 }));
  expect(heard).toEqual([]);
  const move = () => region.dispatchEvent(new PointerEvent('pointermove', { clientX: 50 }));
  move();
  region.dispatchEvent(new PointerEvent('pointerleave'));
  move();
  region.replaceChildren();
  move();
  expect(heard).toEqual([{ x: 1, y: 0 }, null, { x: 1, y: 0 }, null]);
  stop();
  expect(heard).toHaveLength(4);
});
