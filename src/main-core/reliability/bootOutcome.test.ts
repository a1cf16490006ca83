import { expect, test } from 'vitest';
import { createRuntimeDouble, type PageHands } from '../../desktop-runtime/double/runtimeDouble.ts';
import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { createBootOutcomeTracker } from './bootOutcome.ts';

type Story = (page: PageHands, window: AppWindow) => unknown;

test.each<[string, Story]>([
  ['ready none', (_, window) => window.page.load('https://app.example/')],
  ['failed window_gone', (page) => page.crash('crashed')],
  ['aborted none', (_, window) => window.destroy()],
  ['stuck none', (page) => page.crash('clean-exit')],
])('a start ends as “%s”, and only once', async (expected, happen) => {
  const { runtime, page, settled } = createRuntimeDouble();
  const clock = createManualClock();
  const told: string[] = [];
  const boot = createBootOutcomeTracker({
    clock,
    startedAtMs: clock.monotonicNow(),
    onSettle: ({ outcome, cause }) => void told.push(`${outcome} ${cause}`),
  });
  const window = runtime.windows.open({ title: '', content: { width: 1, height: 1 }, page: {} });
  boot.watch(window);
  await happen(page(window.page), window);
  await settled();
  await clock.advance(60_000);
  boot.mainFault();
  expect(told).toEqual([expected]);
});
