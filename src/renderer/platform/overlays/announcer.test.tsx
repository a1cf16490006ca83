import { act } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { announce } from './announcements.ts';
import { KitAnnouncer } from './announcer.tsx';

test('a repeated message is read again, and only the last one can be withdrawn', async () => {
  announce('Before the window was drawn');
  const { container } = await mount(<KitAnnouncer />);
  const region = container.querySelector('[role=status]')!;
  expect(region.textContent).toBe('Before the window was drawn');

  const say = async (text: string) => {
    let withdraw = () => {};
    await act(async () => {
      withdraw = announce(text);
    });
    return { withdraw: () => act(async () => withdraw()), child: region.firstChild };
  };
  const first = await say('Nora replied');
  const second = await say('Nora replied');
  expect(second.child).not.toBe(first.child);
  await first.withdraw();
  expect(region.textContent).toBe('Nora replied');
  await second.withdraw();
  expect(region.textContent).toBe('');
});

test('an announcement is removed once it has been read out, so that nobody finds it behind a dialog', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { container } = await mount(<KitAnnouncer />);
  const region = container.querySelector('[role=alert]')!;
  await act(async () => void announce('Nora replied', 'assertive'));
  expect(region.textContent).toBe('Nora replied');
  await act(() => vi.advanceTimersByTimeAsync(10_000));
  expect(region.textContent).toBe('');
});
