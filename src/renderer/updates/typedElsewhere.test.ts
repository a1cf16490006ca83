import { expect, onTestFinished, test } from 'vitest';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { isTypedElsewhere, tellWhetherTyped } from './typedElsewhere.ts';

test('a slow window’s answer about unsaved forms is awaited, and a hanging one counts as having some', async () => {
  const clock = createManualClock();
  expect(await isTypedElsewhere(clock)).toBe(false);
  onTestFinished(tellWhetherTyped(() => false));
  expect(await isTypedElsewhere(clock)).toBe(false);

  const busyWindow = new BroadcastChannel('typed-into-forms');
  const { promise: end, resolve: close } = Promise.withResolvers<void>();
  onTestFinished(() => {
    close();
    busyWindow.close();
  });
  void navigator.locks.request('typed-into-forms', { mode: 'shared' }, () => end);
  const ask = async () => {
    const { promise: isAsked, resolve } = Promise.withResolvers<void>();
    busyWindow.onmessage = ({ data }: MessageEvent) => data === 'asked' && resolve();
    const answer = isTypedElsewhere(clock);
    await isAsked;
    return { answer };
  };

  const busy = await ask();
  await clock.advance(1000);
  busyWindow.postMessage('typed');
  expect(await busy.answer).toBe(true);

  const hanging = await ask();
  await clock.advance(10_000);
  expect(await hanging.answer).toBe(true);
});
