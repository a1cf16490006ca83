import { expect, test, vi } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import { hostRefusal } from '../../client/transport/failures.ts';
import type { MediaAccess } from '../mediaAccess.ts';
import { lightboxRenditionFor, tileRenditionFor, upgradeRendition } from './renditionChoice.ts';
import { createResolutionCache } from './resolutionCache.ts';
import { mediaResolverFor, readyTilesOf, resolveMediaSource, retryMedia } from './mediaCaches.ts';
import { bindResolution } from './useResolution.ts';

test('unused entries are dropped oldest first, while those in use are kept whatever their size', async () => {
  const cache = createResolutionCache(async (key) => key, {
    shouldCache: () => true,
    retention: { inactiveByteBudget: 6, sizeOf: (value) => value.length },
  });
  const keys = ['far too long', 'aaa', 'bbb', 'ccc'];
  const stop = cache.subscribe('far too long', () => {});
  for (const key of keys) await cache.resolveOnce(key);
  expect(keys.filter(cache.peek)).toEqual(['far too long', 'bbb', 'ccc']);
  stop();
  const stopAgain = cache.subscribe('far too long', () => {});
  await Promise.resolve();
  expect(cache.peek('far too long')).toBeDefined();
  stopAgain();
  await Promise.resolve();
  expect(keys.filter(cache.peek)).toEqual(['bbb', 'ccc']);
});

test('the same attempt is resolved only once, and an outdated answer isn’t stored', async () => {
  const answers: ((value: string) => void)[] = [];
  const cache = createResolutionCache(() => new Promise<string>((resolve) => answers.push(resolve)), {
    shouldCache: () => true,
  });
  const asked = [0, 0, 1].map((attempt) => cache.resolveOnce('a', attempt));
  answers[1]?.('new');
  answers[0]?.('old');
  expect(await Promise.all(asked)).toEqual(['old', 'old', 'new']);
  cache.forget('a', 'old');
  expect(cache.peek('a')).toBe('new');
});

test('a missing file isn’t cached for other views', async () => {
  const cache = createResolutionCache(async () => 'missing', { shouldCache: () => false });
  const binding = bindResolution(cache, 'a');
  await new Promise<void>((resolve) => binding.connect(resolve, true, 0));
  expect([binding.get(), bindResolution(cache, 'a').get()]).toEqual(['missing', null]);
});

test('the host resolves web addresses, and one that it refuses is merely unavailable', async () => {
  const address = 'https://example.com/a.mp4?secret';
  expect(await resolveMediaSource(address, async () => null)).toEqual({ status: 'missing' });
  expect(await resolveMediaSource(address, () => Promise.reject(hostRefusal('no')))).toEqual({
    status: 'unavailable',
  });
});

test('an address that fails is forgotten and tried again, once', async () => {
  const src = 'tamb-media://image/store/a.png';
  const access: MediaAccess = {
    resolveMedia: async () => ({ kind: 'image', src, width: 1, height: 1 }),
    readText: vi.fn(),
    readBytes: vi.fn(),
    stageHtml: vi.fn(),
    boxComingUp: createCell(false),
  };
  const resolver = mediaResolverFor(access, 'tile-64');
  await resolver.resolveOnce('/a.png');
  expect(readyTilesOf(access).get().get('/a.png')).toBe('tile-64');
  const retry = () => retryMedia(access, { source: '/a.png', failedSrc: src, rendition: 'tile-64' });
  expect([retry(), retry()]).toEqual([true, false]);
  expect([resolver.peek('/a.png'), readyTilesOf(access).get().size]).toEqual([undefined, 0]);
});

test('tiles have even edges within their bounds, and only grow', () => {
  expect([0, Number.NaN, 10, 100.5, 1025].map(tileRenditionFor)).toEqual([
    undefined,
    undefined,
    'tile-64',
    'tile-102',
    'preview',
  ]);
  expect(
    (['tile-64', 'tile-400', 'preview'] as const).map((current) => upgradeRendition(current, 200)),
  ).toEqual(['tile-200', 'tile-400', 'preview']);
});

test.for([
  ['keeps a tile that covers the box', 300, 'tile-400', 'tile-400'],
  ['asks for a larger tile', 500, 'tile-400', 'tile-500'],
  ['takes the preview for a long picture', 600, undefined, 'preview'],
] as const)('the lightbox %s', ([, edge, tile, wanted]) => {
  expect(
    lightboxRenditionFor({ width: edge, height: edge }, { width: 4000, height: 2000 }, tile, undefined),
  ).toBe(wanted);
});
