import { expect, test, vi } from 'vitest';
import { type LibraryPin, PINNED_BOT_GONE } from '../../../contracts/host/libraryPin.ts';
import type { LibraryPage, PageResolution } from '../../../contracts/host/library.ts';
import type { PageReference } from '../../../contracts/host/pages.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';
import { hostRefusal } from '../transport/failures.ts';
import { createExcerptReader, excerptKeyOf } from './excerpts.ts';
import { applyPageLookupResult, combinePageLookups, type PageLookup, readPageLookup } from './pageLookups.ts';

const storeId = 'store-aaaaaaaaaaaaaaaaaaaaaaaa';
const canvas = (canvasId: string, title = canvasId): LibraryPage => ({
  kind: 'canvas',
  storeId,
  canvasId,
  title,
  visibility: 'private',
  canShareToTeam: true,
  canSharePublic: true,
  pageUrl: null,
  createdAtMs: 1,
  updatedAtMs: 1,
});
const own = (canvasId: string): PageReference => ({ kind: 'active-user-store-canvas', canvasId });
const inStore = (canvasId: string): PageReference => ({ kind: 'canvas', storeId, canvasId });
const failure: ClientFailure = { code: 'no', boundary: 'host', retry: null };

test.each<[string, Record<string, PageLookup>, object]>([
  ['nothing known yet', {}, { status: 'loading' }],
  [
    'one of two found',
    { 'canvas:a': { status: 'found', page: canvas('a') } },
    { status: 'loading', previous: [canvas('a')] },
  ],
  [
    'a page that only one reference finds',
    {
      'canvas:a': { status: 'failed', failure },
      [`canvas:${storeId}/a`]: { status: 'found', page: canvas('a') },
    },
    { status: 'ready', value: [canvas('a')] },
  ],
  [
    'a page that no reference finds',
    {
      'canvas:a': { status: 'failed', failure },
      [`canvas:${storeId}/a`]: { status: 'absent', isGone: false },
    },
    { status: 'failed', failure },
  ],
])('the pages found for references with %s', (_, lookups, read) => {
  expect(combinePageLookups(new Map(Object.entries(lookups)), [own('a'), inStore('a')])).toEqual(read);
});

test('a lookup that fails keeps the page, and says so', () => {
  const known: PageLookup = { status: 'found', page: canvas('a') };
  const after = applyPageLookupResult({ status: 'failed', failure }, known, {
    keepsVisibility: false,
    title: undefined,
  });
  expect(readPageLookup(new Map([['canvas:a', after]]), own('a'))).toEqual({
    status: 'failed',
    failure,
    previous: { status: 'found', page: canvas('a') },
  });
});

test('pages are asked for together, and an answer for another account is dropped', async () => {
  const host = createTestHost();
  const answers: PromiseWithResolvers<PageResolution[]>[] = [];
  const resolve = vi.fn((_args: { refs?: PageReference[] }) => {
    const answer = Promise.withResolvers<PageResolution[]>();
    answers.push(answer);
    return answer.promise;
  });
  host.handlers.resolveLibraryPages = resolve;
  const { client } = await openTestClient(host, createManualClock());
  const { cache, commands } = client.libraryPagesFor({ includeDocuments: true });
  cache.follow([own('a')]);
  cache.follow([own('b'), own('a')]);
  await vi.waitUntil(() => answers[0]);
  expect(resolve.mock.calls.map(([{ refs }]) => refs)).toEqual([[own('a'), own('b')]]);

  answers[0]!.resolve([
    { status: 'found', page: canvas('a'), contributorBots: [] },
    { status: 'absent', ref: own('b'), isGone: false },
  ]);
  await vi.waitFor(() =>
    expect(cache.lookups.get().get('canvas:b')).toEqual({ status: 'absent', isGone: false }),
  );

  // What the user shares while a lookup is on its way isn't undone by it.
  cache.refresh();
  await vi.waitUntil(() => answers[1]);
  commands.patchShare(canvas('a'), { visibility: 'team' });
  answers[1]!.resolve([
    { status: 'found', page: canvas('a', 'New'), contributorBots: [] },
    { status: 'absent', ref: own('b'), isGone: false },
  ]);
  await vi.waitFor(() =>
    expect(cache.lookups.get().get('canvas:a')).toMatchObject({ page: { title: 'New', visibility: 'team' } }),
  );

  cache.refresh();
  await vi.waitUntil(() => answers[2]);
  host.signIn('bob');
  await vi.waitUntil(() => client.accountSlot.get() === 'bob' && answers[3]);
  answers[2]!.resolve([{ status: 'found', page: canvas('a', 'Ada’s'), contributorBots: [] }]);
  answers[3]!.resolve([
    { status: 'absent', ref: own('a'), isGone: false },
    { status: 'absent', ref: own('b'), isGone: false },
  ]);
  await vi.waitFor(() =>
    expect(cache.lookups.get().get('canvas:a')).toEqual({ status: 'absent', isGone: false }),
  );
});

test('a pin shows at once, goes back when it fails, and is there at the next start', async () => {
  const host = createTestHost();
  const moth: LibraryPin = { kind: 'external-doc', key: 'moth' };
  const pear: LibraryPin = { kind: 'app', key: 'pear' };
  let stored: LibraryPin[] = [moth];
  const held = Promise.withResolvers<void>();
  Object.assign(host.handlers, {
    listLibraryPins: () => stored,
    async setLibraryPin({ pin, isPinned }: { pin: LibraryPin; isPinned: boolean }) {
      await held.promise;
      if (!isPinned) throw hostRefusal('no');
      return (stored = [...stored, pin]);
    },
  });
  const { client } = await openTestClient(host, createManualClock());
  const pinned = () => client.uiState.libraryPins.get().get('wren');
  client.libraryPins.retain('wren');
  await vi.waitFor(() => expect(pinned()).toEqual([moth]));

  const changes = Promise.allSettled([
    client.libraryPins.setPinned('wren', pear, true),
    client.libraryPins.setPinned('wren', moth, false),
  ]);
  expect(pinned()).toEqual([pear]);
  held.resolve();
  expect((await changes).map(({ status }) => status)).toEqual(['fulfilled', 'rejected']);
  expect(pinned()).toEqual([moth, pear]);

  const next = await openTestClient(host, createManualClock());
  // The last write may still have been under way.
  await vi.waitFor(() => expect(next.client.uiState.libraryPins.get().get('wren')).toEqual([moth, pear]));
});

test('excerpts that are looked at are never dropped for newer ones', async () => {
  const readText = vi.fn(async ({ path }: { path: string }) => ({ kind: 'text', text: path }) as never);
  const reader = createExcerptReader({ clock: createManualClock(), getDocument: vi.fn(), readText });
  const file = (index: number) => ({ kind: 'file', source: `${index}.md` }) as const;
  const stops = Array.from({ length: 65 }, (_, index) => {
    const stop = reader.snapshotsFor(excerptKeyOf(file(index))).subscribe(() => {});
    reader.load(file(index));
    return stop;
  });
  await vi.waitFor(() =>
    expect(reader.snapshotsFor(excerptKeyOf(file(0))).get()).toEqual({ status: 'ready', value: '0.md' }),
  );
  stops[0]!();
  reader.load(file(1));
  expect(readText).toHaveBeenCalledTimes(65);
  reader.load(file(0));
  await vi.waitFor(() => expect(readText).toHaveBeenCalledTimes(66));
});

test('unpinning a link that was sent again since removes the pin as it was stored', async () => {
  const host = createTestHost();
  const linkAt = (timestampMs: number): LibraryPin => ({
    kind: 'media',
    media: { kind: 'link', url: 'https://a.test/', timestampMs },
  });
  const setPin = vi.fn(() => []);
  Object.assign(host.handlers, { listLibraryPins: () => [linkAt(1)], setLibraryPin: setPin });
  const { client } = await openTestClient(host, createManualClock());
  client.libraryPins.retain('wren');
  await vi.waitFor(() => expect(client.libraryPins.settled.get()).toContain('wren'));
  await client.libraryPins.setPinned('wren', linkAt(2), false);
  expect(setPin).toHaveBeenCalledWith({ agentId: 'wren', pin: linkAt(1), isPinned: false });
});

test('pins that only this computer has stay until the backend has them, also where it has no list yet', async () => {
  const host = createTestHost();
  const [moth, pear, fern] = ['moth', 'pear', 'fern'].map((key): LibraryPin => ({ kind: 'app', key }));
  const libraryPins = { wren: [moth, pear], otis: [moth], gone: [pear] };
  const keptHere = { schemaVersion: 1, value: { libraryPins } };
  host.stored.set('account/ada/shell-account', JSON.stringify(keptHere));
  const lists = new Map<string, LibraryPin[]>([['otis', [fern!]]]);
  const pinAll = (agentId: string, pins: LibraryPin[]) => {
    lists.set(agentId, [...(lists.get(agentId) ?? []), ...pins]);
    return lists.get(agentId);
  };
  let isReachable = false;
  const merge = vi.fn(({ agentId, pins }: { agentId: string; pins: LibraryPin[] }) => {
    if (!isReachable) throw hostRefusal('no');
    return lists.has(agentId) ? pinAll(agentId, pins) : 'absent';
  });
  Object.assign(host.handlers, {
    listLibraryPins: ({ agentId }: { agentId: string }) => lists.get(agentId) ?? [],
    setLibraryPin({ agentId, pin }: { agentId: string; pin: LibraryPin }) {
      if (agentId === 'gone') throw new EdgeCallFailure({ code: PINNED_BOT_GONE, detail: '' });
      return pinAll(agentId, [pin]);
    },
    mergeLibraryPins: merge,
  });
  const { client } = await openTestClient(host, createManualClock());
  const pinned = (agentId: string) => client.uiState.libraryPins.get().get(agentId);
  client.libraryPins.retain('wren');
  await vi.waitFor(() => expect(merge).toHaveBeenCalledTimes(3));
  expect(pinned('wren')).toEqual([moth, pear]);

  isReachable = true;
  client.libraryPins.refreshRead();
  await vi.waitFor(() => expect(client.uiState.unjoinedPinAgentIds.get()).toEqual([]));
  expect(Object.fromEntries(lists)).toEqual({ wren: [moth, pear], otis: [fern, moth] });
  await vi.waitFor(() => expect(pinned('otis')).toEqual([fern, moth]));
  expect(pinned('wren')).toEqual([moth, pear]);
});
