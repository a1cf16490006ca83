import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createAnimationClock } from './animationClock.ts';
import { useAnimationSync } from './useAnimationSync.ts';

/** Holds animation frames until the test runs them. */
function holdFrames() {
  const frames: (() => void)[] = [];
  vi.spyOn(globalThis, 'requestAnimationFrame').mockImplementation((run) => frames.push(() => run(0)));
  return frames;
}

test('returning from the background syncs all animations once, with the same time', async () => {
  const frames = holdFrames();
  let time = 0;
  const clock = createAnimationClock({ now: () => ++time });
  const heard: number[] = [];
  const stops = [1, 2].map(() => clock.subscribeAndSync((timestampMs) => heard.push(timestampMs)));
  await Promise.resolve();

  window.dispatchEvent(new Event('pageshow'));
  document.dispatchEvent(new Event('visibilitychange'));
  for (const frame of frames) frame();
  expect([frames.length, heard]).toEqual([1, [1, 1, 2, 2]]);

  for (const stop of stops) stop();
  window.dispatchEvent(new Event('pageshow'));
  expect(frames).toHaveLength(1);
});

test('an animation stays in step, also when the clock was set in the meantime', async () => {
  const frames = holdFrames();
  const elapsed = vi.spyOn(performance, 'now').mockReturnValue(0);
  const wall = vi.spyOn(Date, 'now').mockReturnValue(5250);
  const Dot = ({ enabled = true }) => (
    <i>{useAnimationSync({ enabled, durationMs: 1000, syncKey: '' }) ?? 'still'}</i>
  );
  const { container, render } = await mount(<Dot />);
  const delayAfter = async (elapsedMs: number, wallMs: number) => {
    elapsed.mockReturnValue(elapsedMs);
    wall.mockReturnValue(wallMs);
    window.dispatchEvent(new Event('pageshow'));
    await act(async () => frames.pop()?.());
    return container.textContent;
  };
  expect(container.textContent).toBe('-250ms');
  expect(await delayAfter(300, 5550)).toBe('-250ms');
  expect(await delayAfter(400, 5750)).toBe('-350ms');
  await render(<Dot enabled={false} />);
  expect(container.textContent).toBe('still');
});
