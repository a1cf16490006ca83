import { expect, test } from 'vitest';
import type { AdmittedFields } from '../telemetry.ts';
import { newDropSeries } from './dropCounters.ts';
import { encodeTelemetrySpill } from './spillFile.ts';

const NOW = 10 * 24 * 60 * 60_000;
const entryAt = (timestampMs: number, size = 0) => ({
  id: String(timestampMs),
  level: 'info' as const,
  event: 'tamb.send',
  fields: { conversation_id: 'x'.repeat(size) } as unknown as AdmittedFields,
  timestampMs,
});

test.each([
  ['too many', Array.from({ length: 1200 }, (_, age) => entryAt(NOW - 1200 + age)), 1000, [200, 0]],
  ['too old', [entryAt(NOW - 25 * 60 * 60_000), entryAt(NOW)], 1, [0, 1]],
  ['too large', Array.from({ length: 600 }, (_, age) => entryAt(NOW - 600 + age, 2000)), null, null],
])('when entries are %s, the newest are kept and the others counted', (_name, entries, kept, dropped) => {
  const written = encodeTelemetrySpill(
    { accountSlot: 'a', state: { series: newDropSeries(), entries } },
    NOW,
  )!;
  expect(Buffer.byteLength(written)).toBeLessThanOrEqual(512 * 1024);
  const { checkpoint } = JSON.parse(written);
  const { records, counters } = checkpoint;
  const counts = [counters.overflow_evicted.count, counters.replay_expired.count];
  expect(records.at(-1).id).toBe(entries.at(-1)?.id);
  expect(records.length + counts[0] + counts[1]).toBe(entries.length);
  if (kept !== null) expect([records.length, counts]).toEqual([kept, dropped]);
});
