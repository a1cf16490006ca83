import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { ListedServer } from '../tools/mcpTool.ts';
import { createListingCache } from './listingCache.ts';

test('a box that wakes while it is asked is asked again', async () => {
  const asked: PromiseWithResolvers<ListedServer[]>[] = [];
  const listings = createListingCache({
    backend: { listTools: async () => [] },
    listBox() {
      asked.push(Promise.withResolvers());
      return asked.at(-1)!.promise;
    },
    clock: createManualClock(),
  });
  const before = [listings.listBox(['bench']), listings.listBox(['bench'])];
  expect(asked).toHaveLength(1);
  listings.expire();
  const after = listings.listBox(['bench']);
  asked[0]!.resolve([]);
  await Promise.all(before);
  expect(listings.boxStateFor('bench')).toBe('failed');

  const bench = { serverIdentifier: 'bench', rowServerIdentifier: 'bench', status: 'connected', tools: [] };
  asked[1]!.resolve([bench as ListedServer]);
  await after;
  expect(listings.boxServerFor('bench')).toBe(bench);
  // That answer doesn't cover a server that was added since.
  expect(listings.boxStateFor('shelf')).toBe('unasked');
});

test('connectors are listed anew also after the clock was set back', async () => {
  const clock = createManualClock();
  const listTools = vi.fn(async () => []);
  const listings = createListingCache({ backend: { listTools }, listBox: async () => [], clock });
  await listings.joinBackend(['bench']);
  await clock.advance(1000);
  clock.setNow(0);
  await listings.joinBackend(['bench']);
  expect(listTools).toHaveBeenCalledTimes(2);
});
