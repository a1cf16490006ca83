import { expect, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { createOverlapMeter } from './overlapMeter.ts';
import { createWindowVisibilityTracker } from './windowVisibility.ts';

test.each<[string, runs: [string, number][], delayMs: number, string | null]>([
  [
    'explains most of the delay',
    [
      ['saveDraft', 10],
      ['readMachines', 60],
    ],
    100,
    'readMachines',
  ],
  [
    'is one of many',
    [
      ['saveDraft', 30],
      ['readMachines', 40],
    ],
    100,
    null,
  ],
  ['caused no delay', [['saveDraft', 30]], 0, null],
])('a run is blamed only for most of a delay: one that %s', (_name, runs, delayMs, expected) => {
  let now = 0;
  const meter = createOverlapMeter({ monotonicNow: () => now });
  meter.arm(0);
  for (const [label, ms] of runs)
    meter.run(label, () => {
      now += ms;
    });
  expect(meter.take(delayMs)).toBe(expected);
});

test('a window counts as hidden while it is minimized or the screen is locked', async () => {
  const { runtime, system } = createRuntimeDouble({});
  const tracker = createWindowVisibilityTracker({ windows: runtime.windows, power: runtime.system.power });
  const changes: string[] = [];
  tracker.activity.subscribe((activity, reason) => changes.push(`${activity} ${reason}`));
  const window = runtime.windows.open({ title: '', content: { width: 800, height: 600 }, page: {} });
  const become = (activity: string) => vi.waitFor(() => expect(tracker.activity.read()).toBe(activity));
  window.focus();
  await become('focused');
  window.minimize();
  await become('hidden');
  window.restore();
  window.focus();
  await become('focused');
  system.power('lock');
  await become('hidden');
  expect(tracker.takeWindowSpan()).toEqual({ isFocused: true, focusChanges: 3, transition: 'lock' });
  system.power('unlock');
  await become('focused');
  expect(changes.filter((change) => change.startsWith('hidden'))).toEqual([
    'hidden window-change',
    'hidden os-transition',
  ]);
  tracker.dispose();
});
