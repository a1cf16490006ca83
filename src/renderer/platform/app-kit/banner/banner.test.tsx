import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import type { KitBannerModel } from './bannerModel.ts';
import { KitBanner } from './KitBanner.tsx';

const banner: KitBannerModel<string> = {
  tone: 'danger',
  icon: { kind: 'tone' },
  announce: 'alert',
  title: 'Otis couldn’t answer',
  actions: [
    { kind: 'button', emphasis: 'primary', label: 'Try again', intent: 'retry', availability: 'ready' },
    { kind: 'button', emphasis: 'secondary', label: 'Reset', intent: 'reset', availability: 'busy' },
  ],
  dismiss: { kind: 'timed', label: 'Dismiss', durationMs: 5000 },
};

test('a banner reports the button pressed, and its countdown pauses while the pointer is over it', async () => {
  const countdown = {
    playState: 'running',
    play: vi.fn(),
    pause: vi.fn(),
    cancel: vi.fn(),
    onfinish: null as null | (() => void),
  };
  const animate = vi.spyOn(Element.prototype, 'animate').mockReturnValue(countdown as unknown as Animation);
  const [onIntent, onDismiss] = [vi.fn(), vi.fn()];
  const { container } = await mount(<KitBanner {...{ banner, onIntent, onDismiss }} />);
  const root = container.querySelector<HTMLElement>('[role="alert"]')!;
  expect(animate.mock.calls).toEqual([[expect.anything(), 5000]]);

  await act(async () =>
    root.querySelectorAll('button').forEach((button) => button.textContent && button.click()),
  );
  expect(onIntent.mock.calls).toEqual([['retry']]);

  const move = (type: string) =>
    act(async () => root.dispatchEvent(new PointerEvent(type, { bubbles: true })));
  await move('pointerover');
  expect(countdown.pause).toHaveBeenCalledOnce();
  countdown.play.mockClear();
  await move('pointerout');
  expect(countdown.play).toHaveBeenCalledOnce();
  countdown.playState = 'finished';
  await act(async () => countdown.onfinish?.());
  await move('pointerover');
  await move('pointerout');
  expect([onDismiss.mock.calls.length, countdown.play.mock.calls.length]).toEqual([1, 1]);
});
