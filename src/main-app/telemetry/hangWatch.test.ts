import { expect, test } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { watchForHangs } from './hangWatch.ts';

test('a window that stops answering is reported once, and again when it answers', async () => {
  const { runtime, page, settled } = createRuntimeDouble();
  const clock = createManualClock();
  const window = runtime.windows.open({ title: '', content: { width: 1, height: 1 }, page: {} });
  window.focus();
  await settled();
  const told: object[] = [];
  const end = new AbortController();
  watchForHangs(
    {
      mainWindows: { current: () => window, onChanged: () => () => {}, open: () => window },
      clock,
      report: (signal) => void told.push(signal),
    },
    end.signal,
  );
  page(window.page).answerScripts(() => 0);
  await clock.advance(60_000);
  expect(told).toEqual([]);

  const answer = Promise.withResolvers<number>();
  page(window.page).answerScripts(() => answer.promise);
  await clock.advance(120_000);
  expect(told).toEqual([{ kind: 'window_hang', state: 'hung' }]);
  answer.resolve(0);
  await expect.poll(() => told).toHaveLength(2);
  end.abort();
});
