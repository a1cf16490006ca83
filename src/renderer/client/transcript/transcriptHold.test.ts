import { expect, test } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createDebouncePolicy } from '../../../foundation/timing/debounce.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { emptySnapshot } from './snapshot.ts';
import { createTranscriptHoldWithDevHold } from './transcriptHold.ts';

test('a restored conversation is held after the delay, until it is read or left', async () => {
  const clock = createManualClock();
  const selected = createCell('a');
  const restored = { ...emptySnapshot, isShowingRestoredTranscript: true };
  const threads = { a: createCell(restored), b: createCell(restored) };
  const hold = createTranscriptHoldWithDevHold({
    transcript: { snapshotsFor: (agentId) => (agentId === 'a' ? threads.a : threads.b) },
    selection: { readCurrentAgentId: selected.get },
    addressedSessionId: () => '',
    policy: createDebouncePolicy({ name: 'hold', delayMs: 100, clock }),
    watch: [selected],
  });
  const causes = async () => {
    await clock.advance(100);
    return ['a', 'b'].map(hold.causeFor);
  };
  expect(await causes()).toEqual(['restoredTranscript', 'none']);
  selected.set('b');
  threads.b.set(emptySnapshot);
  expect(await causes()).toEqual(['none', 'none']);
  hold.holdForDev(true);
  expect(await causes()).toEqual(['none', 'devHold']);
});
