import { expect, test } from 'vitest';
import { createManualClock } from '../../../../../foundation/timing/testing/manualClock.ts';
import { type ScanDeps, scanCard } from './scanCard.ts';

const photo = { image: new Uint8Array(1), mimeType: 'image/jpeg' };
const bright = new Uint8Array(8).fill(150);
const dim = new Uint8Array(8).fill(10);

async function scan(changes: Partial<ScanDeps>, signal = new AbortController().signal) {
  const clock = createManualClock();
  const phases: string[] = [];
  const run = scanCard(
    {
      clock,
      earlierPhotos: [],
      glance: () => bright,
      capture: async () => photo,
      read: async () => ({ cc_number: '4000056655665556' }),
      onPhase: (phase) => phases.at(-1) !== phase && phases.push(phase),
      ...changes,
    },
    signal,
  );
  let isOver = false;
  void run.finally(() => {
    isOver = true;
  });
  while (!isOver) await clock.advance(200);
  return { result: await run, phases };
}

test('a card that is held still is read once, together with its other side', async () => {
  const read: number[] = [];
  const { result, phases } = await scan({
    earlierPhotos: [photo],
    async read(photos) {
      read.push(photos.length);
      return { cc_csc: '737' };
    },
  });
  expect([read, phases, result]).toEqual([
    [2],
    ['aim', 'reading'],
    { kind: 'read', values: { cc_csc: '737' }, photos: [photo, photo] },
  ]);
});

test.each<[string, Partial<ScanDeps>, number]>([
  ['dark', { glance: () => dim }, 0],
  ['refused', { read: async () => 'refused' }, 1],
  ['failed', { read: async () => 'rate_limited' }, 1],
  ['unreadable', { read: async () => 'not_found' }, 5],
  ['unreadable', { screen: async () => 'not_card' }, 0],
])('a scan fails as %s without more reads than necessary', async (reason, changes, reads) => {
  let asked = 0;
  const { read } = changes;
  const counting = read && { read: (...args: Parameters<typeof read>) => (asked++, read(...args)) };
  expect((await scan({ ...changes, ...counting })).result).toEqual({ kind: 'failed', reason });
  expect(asked).toBe(reads);
});

test('a scan that is stopped while reading gives no result', async () => {
  const stop = new AbortController();
  const { result } = await scan(
    {
      async read() {
        stop.abort();
        return 'not_found';
      },
    },
    stop.signal,
  );
  expect(result).toBeUndefined();
});
