import { expect, test } from 'vitest';
import { countersFrom, createStallDetector, type LivenessCounters } from './stallDetector.ts';

type Change = Partial<LivenessCounters>;
const seconds = (count: number, change: Change): Change[] => Array.from({ length: count }, () => change);
const typing = (count: number) => seconds(count, { keys: 1 });

test.each<[string, Change[], number[]]>([
  ['a stall is reported once while typing goes unanswered', typing(14), [5]],
  ['a stall is reported again after the desktop drew', [...typing(6), { drawOps: 1 }, ...typing(7)], [5, 12]],
  ['incoming bytes count as an answer', seconds(14, { keys: 1, inBytes: 1 }), []],
  ['pointer moves expect no answer', seconds(14, { moves: 9, clicks: 0 }), []],
  ['the wait starts again when the counters restart', [...typing(4), { keys: -4 }, ...typing(5)], [9]],
])('%s', (_, changes, toldAtSeconds) => {
  const detector = createStallDetector();
  let counters = countersFrom(() => 0);
  const told = changes.flatMap((change, second) => {
    counters = countersFrom((name) => counters[name] + (change[name] ?? 0));
    return detector.sample(counters, second * 1000) ? second : [];
  });
  expect(told).toEqual(toldAtSeconds);
});

test('a stall is measured from the first unanswered input', () => {
  const detector = createStallDetector();
  const none = countersFrom(() => 0);
  detector.sample(none, 0);
  detector.sample({ ...none, moves: 4 }, 1000);
  detector.sample({ ...none, moves: 4, keys: 2 }, 3000);
  expect(detector.sample({ ...none, moves: 4, keys: 2, clicks: 1 }, 5000)).toEqual({
    phase: 'post_connect',
    stallMs: 2000,
    keys: 2,
    clicks: 1,
    moves: 4,
    inBytes: 0,
  });
});
