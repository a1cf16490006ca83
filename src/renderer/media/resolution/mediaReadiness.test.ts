import { expect, test, vi } from 'vitest';
import type { ResolvedMedia } from './mediaCaches.ts';
import { createMediaMounts, createMediaReadiness } from './mediaReadiness.ts';
import { createResolutionCache } from './resolutionCache.ts';

test('a picture is ready once every view of it has loaded, or once it is resolved if there is none', async () => {
  const cache = createResolutionCache(
    async (src): Promise<ResolvedMedia> => ({ status: 'ready', kind: 'image', src, width: 1, height: 1 }),
    { shouldCache: () => true },
  );
  const { counts, mount } = createMediaMounts();
  const readiness = createMediaReadiness(cache, counts, ['moth', 'pear']);
  const notify = vi.fn();
  readiness.subscribe(notify);
  const [one, other] = [mount('moth'), mount('moth')];
  one.settle();
  one.settle();
  await cache.resolveOnce('moth');
  expect([...readiness.get()]).toEqual([]);
  await cache.resolveOnce('pear');
  other.settle();
  const both = readiness.get();
  expect([...both]).toEqual(['moth', 'pear']);
  one.unmount();
  other.unmount();
  expect(readiness.get()).toBe(both);
  expect(notify).toHaveBeenCalledTimes(2);
});
