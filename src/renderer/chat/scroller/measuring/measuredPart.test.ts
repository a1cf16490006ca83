import { expect, test } from 'vitest';
import { admitMeasuredValue, measuredPart, settledPolicy, streamingPolicy } from './measuredPart.ts';

test.each([
  ['settled content follows both ways', settledPolicy, 'allowed', 10, [140, 60, 61], [140, 60, 60]],
  [
    'streaming content may shrink from its estimate only',
    streamingPolicy,
    'allowed',
    10,
    [60, 80, 70],
    [60, 80, 80],
  ],
  ['a placeholder never shrinks', settledPolicy, 'blocked-placeholder', 10, [60, 140], [100, 140]],
  [
    'the third quick reversal is refused',
    settledPolicy,
    'allowed',
    10,
    [120, 100, 120, 100],
    [120, 100, 120, 120],
  ],
  ['slow reversals are followed', settledPolicy, 'allowed', 600, [120, 100, 120, 100], [120, 100, 120, 100]],
] as const)('%s', (_, policy, shrinkPolicy, stepMs, measured, committed) => {
  let part = measuredPart('body', 100, policy);
  const heights = measured.map((measuredPx, step) => {
    const value = { measuredPx, measurementOrder: step + 1, atMs: step * stepMs, provisional: false };
    const admission = admitMeasuredValue(part, value, 1, shrinkPolicy);
    if ('part' in admission) part = admission.part;
    return part.committedPx;
  });
  expect(heights).toEqual(committed);
});
