import { expect, test } from 'vitest';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { createOutageLedger, type WatchOutage } from './outageLedger.ts';

test('an outage report says how long the stream had been up, where the time went, and how it ended', async () => {
  const clock = createManualClock();
  const told: WatchOutage[] = [];
  const ledger = createOutageLedger(clock, (outage) => told.push(outage));
  ledger.noteDial();
  ledger.noteAnswered();
  await clock.advance(60_000);
  ledger.noteAnswered();
  expect(told).toEqual([]);

  ledger.noteEnd({ reason: 'stall', wasHeard: true });
  await clock.advance(1_000);
  ledger.noteDial();
  await clock.advance(9_000);
  ledger.noteEnd({ reason: 'error', wasHeard: false });
  ledger.noteChannelMissing();
  await clock.advance(4_000);
  ledger.noteDial();
  await clock.advance(500);
  ledger.noteAnswered();
  expect(told).toMatchObject([
    {
      outcome: 'answered',
      startedBy: 'stream-end',
      firstCause: 'stall',
      lastCause: 'channel-missing',
      durationMs: 14_500,
      monotonicMs: 14_500,
      lastStreamMs: 60_000,
      attempts: 2,
      dialMs: 9_500,
      longestDialMs: 9_000,
      channelMissingMs: 4_000,
      ends: { stall: 1, error: 1 },
      quietMaxMs: 9_000,
      quietPhase: 'dialing',
    },
  ]);
});
