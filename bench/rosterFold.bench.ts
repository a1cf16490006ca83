import { createManualClock } from '../src/foundation/timing/testing/manualClock.ts';
import { boxBot, createTestRoster, serverBot } from '../src/renderer/client/roster/testing/testRoster.ts';
import { checkRatio } from './ratio.ts';

const BOTS = 2000;
const box = Array.from({ length: BOTS }, (_, n) =>
  (n % 2 ? boxBot : serverBot)(`b${n}`, { lastActivityAt: n }),
);
const bench = createTestRoster(createManualClock());
await bench.start({ box, server: box.filter(({ harness }) => harness) });
let words = 0;

function timeUs(times: number, work: () => void): number {
  const beganAt = performance.now();
  for (let turn = 0; turn < times; turn++) work();
  return ((performance.now() - beganAt) * 1000) / times;
}

// In turns, so that whatever else the machine does slows both alike. The first rounds warm up.
const measured = Array.from({ length: 10 }, () => ({
  word: timeUs(50, () => bench.upsert({ id: 'b1', lastEntry: { kind: 'text', text: `word ${words++}` } })),
  whole: timeUs(2, () => bench.listBox(box)),
})).slice(3);
// A word that merged every row again would cost about as much as a whole roster.
checkRatio(
  'a streamed word among 2,000 Bots, and their whole roster',
  'µs',
  measured.map(({ word }) => word),
  measured.map(({ whole }) => whole),
  0.25,
);
