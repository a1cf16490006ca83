import { expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createRosterReadLog } from './rosterReadLog.ts';
import { createServerAgentRoster } from './serverAgentRoster.ts';

test('one line a minute tells of all reads since the last', async () => {
  const clock = createManualClock();
  const lines: unknown[] = [];
  const answers = [{ status: 'disabled' } as const, null];
  const roster = createServerAgentRoster({
    now: () => clock.monotonicNow(),
    async read() {
      const answer = answers.shift();
      if (!answer) throw new Error('away');
      return answer;
    },
    logRead: createRosterReadLog({
      clock,
      sink: { log: (_, { message, metadata }) => void lines.push({ message, ...metadata }) },
    }),
  });
  await roster.read();
  await roster.read();
  await clock.advance(60_000);
  await expect(roster.read()).rejects.toThrow('away');

  const message = 'tamb.server_roster_read';
  expect(lines).toEqual([
    { message, status: 'disabled', reads: 1, from_cache: 0, failed: 0, slowest_ms: 0 },
    { message, status: 'failed', reads: 2, from_cache: 1, failed: 1, slowest_ms: 0 },
  ]);
});
