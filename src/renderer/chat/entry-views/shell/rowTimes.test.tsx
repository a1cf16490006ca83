import { act } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { followCalendar } from '../../../platform/messages/followCalendar.ts';
import { RowTime } from './rowTimes.tsx';

test('after midnight, what was said today is called yesterday’s', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 31, 23, 59) });
  onTestFinished(() => void vi.useRealTimers());
  onTestFinished(followCalendar().dispose);
  const { container } = await mount(<RowTime timestampMs={Date.now()} id="time" />);
  const label = () => container.querySelector('time')?.getAttribute('aria-label');
  expect(label()).toMatch(/^Today/);
  await act(() => vi.advanceTimersByTimeAsync(90_000));
  expect(label()).toMatch(/^Yesterday/);
});
