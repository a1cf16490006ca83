import { expect, test, vi } from 'vitest';
import type { SearchPage } from '../../../contracts/coordinator/searchResults.ts';
import { CANVAS_DELETED } from '../../../contracts/host/pages.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { HOUR_MS } from '../../../foundation/timing/durations.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';
import { hostRefusal } from '../transport/failures.ts';
import { createAirlineCheckoutLinks } from './airlineCheckoutLinks.ts';
import { createPagePresses } from '../library/pagePresses.ts';
import { createPendingFaviconLoads } from './pendingFaviconLoads.ts';
import { createSimilarProductsStore } from './productLookups.ts';
import { parseStoredStatuses } from './pullRequestStatusCache.ts';
import { createTranscriptSearch } from './transcriptSearch.ts';

const card = { agentId: 'a', sessionId: '', entryId: 'e', entryTimestampMs: 1, cardIndex: 0 };

/** A call that the test answers by hand. */
function heldCall<Answer>() {
  const answers: PromiseWithResolvers<Answer>[] = [];
  const call = vi.fn((_args: unknown) => {
    const answer = Promise.withResolvers<Answer>();
    answers.push(answer);
    return answer.promise;
  });
  return { call, answers };
}

async function openWith(method: string) {
  const host = createTestHost();
  const held = heldCall<unknown>();
  host.handlers[method] = held.call;
  return { host, ...held, ...(await openTestClient(host, createManualClock())) };
}

test('a link’s early title shows while its preview is read, and none outlives the account', async () => {
  const { host, client, clock, call, answers } = await openWith('getLinkMetadata');
  const [url, links] = ['https://example.com/', client.linkMetadata];
  links.loadText(url);
  links.load(url);
  links.load(url);
  await clock.advance(0);
  expect(call).toHaveBeenCalledTimes(2);
  answers[0]?.resolve({ title: 'Tides' });
  await vi.waitFor(() =>
    expect(links.stateFor(url).get()).toEqual({ status: 'loading', previous: { title: 'Tides' } }),
  );

  host.signIn('bob');
  await vi.waitUntil(() => client.accountSlot.get() === 'bob');
  answers[1]?.resolve({ title: 'Ada’s tides' });
  await clock.advance(0);
  expect([links.stateFor(url).get(), links.knownFor(url).get()]).toEqual([{ status: 'loading' }, null]);
});

test('a page’s newest title wins, even if this computer’s clock is wrong', async () => {
  const { host, client, clock } = await openWith('getCanvasShare');
  host.emit('clock-lead-changed', HOUR_MS);
  const page = { kind: 'canvas', canvasId: 'garden' } as const;
  host.emit('page-title-changed', { page, title: 'Renamed here', atMs: clock.now() });
  await vi.waitUntil(() => client.pageTitles.titleOf(page) === 'Renamed here');
  client.pageTitles.ingest({ page, title: 'By the Bot', atMs: clock.now() - HOUR_MS + 1 });
  expect(client.pageTitles.titleOf(page)).toBe('By the Bot');
  host.emit('clock-lead-changed', 0);
});

test('what Bots wrote while the feed was down shows once it is back', async () => {
  const host = createTestHost();
  const [locator, canvas] = [
    { storeId: 'store', documentId: 'plan' },
    { kind: 'canvas', canvasId: 'garden' },
  ] as const;
  let source = 'Four posters.';
  host.handlers.getDocument = () => ({ locator, title: '', source, revision: source, share: null });
  const { client } = await openTestClient(host, createManualClock());
  const text = client.documentTexts.textOf(locator);
  client.documentTexts.openPage(locator);
  await text.read(undefined);
  source = 'Five posters.';
  host.coordinatorOf('ada').tell('server-feed', { isLive: true, isAfterGap: true });
  await vi.waitUntil(() => text.source() === source);
  expect(client.pageTitles.revisionOf(canvas)).toBeGreaterThan(0);
});

test('a page that was deleted on another device counts as deleted once its share is read again', async () => {
  const host = createTestHost();
  host.handlers.getCanvasShare = () => {
    throw new EdgeCallFailure({ code: CANVAS_DELETED, detail: '' });
  };
  const { client } = await openTestClient(host, createManualClock());
  const { state, patch, refresh } = client.canvasShare.handleFor({
    kind: 'store',
    storeId: 'store',
    canvasId: 'garden',
  });
  patch({ title: 'Garden' });
  await refresh();
  expect(state.get()).toMatchObject({ value: { title: 'Garden', deleted: true } });
});

test('writes while the library is being read cause one more read, and none if nobody watches', async () => {
  const { client, clock, call, answers } = await openWith('listLibraryDocs');
  const release = client.libraryDocs.storeFor({ agentId: 'a' }).retain();
  await clock.advance(0);
  client.libraryDocs.noteWritten('a');
  client.libraryDocs.noteWritten('a');
  for (const [index, callsSoFar] of [1, 2].entries()) {
    await clock.advance(0);
    expect(call).toHaveBeenCalledTimes(callsSoFar);
    answers[index]?.resolve({ docs: [], listedAtMs: index });
  }
  await clock.advance(0);
  release();
  client.libraryDocs.noteWritten('a');
  await clock.advance(0);
  expect(call).toHaveBeenCalledTimes(2);
});

test('a try-on look is deleted by its own id, for the account that is signed in', async () => {
  const { host, client, call, answers } = await openWith('deleteOrvoBotTryOnImage');
  host.handlers.listOrvoBotTryOnImages = () => [{ id: 'one' }, { id: 'two' }];
  const [key, tryOn] = [{ ...card, productIndex: 0, productId: 'coat' }, client.shoppingTryOn];
  await tryOn.load(key);
  const removal = tryOn.remove(key, 'two');
  await vi.waitUntil(() => answers[0]);
  answers[0]?.resolve(null);
  await removal;
  expect(call.mock.calls[0]?.[0]).toEqual({ productId: 'coat', id: 'two', accountSlot: 'ada' });
  expect(tryOn.stateOf(tryOn.snapshots.get(), key).images).toEqual([{ id: 'one' }]);
});

test('try-on looks are listed again once their pictures may have moved to new addresses', async () => {
  const host = createTestHost();
  let listed = 0;
  host.handlers.listOrvoBotTryOnImages = () => [{ id: 'one', imageUrl: `address ${++listed}` }];
  const { client, clock } = await openTestClient(host, createManualClock());
  const [key, tryOn] = [{ ...card, productIndex: 0, productId: 'coat' }, client.shoppingTryOn];
  const addressNow = async () => {
    await Promise.all([tryOn.load(key), tryOn.load(key)]);
    return tryOn.stateOf(tryOn.snapshots.get(), key).images[0]?.imageUrl;
  };
  expect([await addressNow(), await addressNow()]).toEqual(['address 1', 'address 1']);
  await clock.advance(HOUR_MS);
  expect(await addressNow()).toBe('address 2');
});

test('similar products are searched once, again only after a failure, and a reset drops a late answer', async () => {
  const { call, answers } = heldCall<{ status: 'empty' }>();
  const store = createSimilarProductsStore({ source: { searchSimilarProducts: call } });
  const key = { ...card, productIndex: 2 };
  const phase = () => store.stateOf(store.snapshots.get(), key).phase;
  const asked = [store.search(key), store.search(key), store.retry(key)];
  expect(call.mock.calls).toEqual([[{ agentId: 'a', entryId: 'e', cardIndex: 0, productIndex: 2 }]]);
  answers[0]?.reject(hostRefusal('no'));
  await Promise.all(asked);
  expect(phase()).toBe('failed');

  const retry = store.retry(key);
  store.reset();
  answers[1]?.resolve({ status: 'empty' });
  await retry;
  expect([call.mock.calls.length, phase()]).toEqual([2, 'idle']);
});

test('a checkout link that has failed or expired is not handed out, but resolved again', async () => {
  const clock = createManualClock();
  let count = 0;
  const resolveAirlineCheckoutLink = async () =>
    ({
      status: 'resolved',
      url: `link-${++count}`,
      seller: '',
      fetchedAtMs: 0,
      expiresAtMs: clock.now() + 1000,
    }) as const;
  const source = { resolveAirlineCheckoutLink: vi.fn(resolveAirlineCheckoutLink) };
  source.resolveAirlineCheckoutLink.mockRejectedValueOnce(hostRefusal('no'));
  const links = createAirlineCheckoutLinks({ source, clock });
  const key = { ...card, offerId: 'o' };
  await links.resolve(key);
  expect(links.freshUrlOf(key)).toBeNull();
  await links.resolve(key);
  await links.resolve(key);
  await clock.advance(1000);
  expect(links.freshUrlOf(key)).toBeNull();
  await links.resolve(key);
  expect(links.freshUrlOf(key)).toBe('link-2');
});

test('only the newest press of a button is settled', () => {
  const presses = createPagePresses({ clock: createManualClock() });
  const phaseAfter = (pressId: string, outcome: string) => {
    presses.settle('save', pressId, outcome);
    return presses.pressOf(presses.snapshots.get(), 'save')?.phase;
  };
  for (const pressId of ['old', 'new']) presses.begin('save', { pressId });
  expect([phaseAfter('old', 'done'), phaseAfter('new', 'sent'), phaseAfter('new', 'done')]).toEqual([
    'calling',
    'unconfirmed',
    undefined,
  ]);
});

test('a favicon’s retry rests while the page is hidden, until the window has the focus', async () => {
  const clock = createManualClock();
  let isVisible = false;
  const loadsImage = vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true);
  const favicons = createPendingFaviconLoads({ clock, loadsImage, isDocumentVisible: () => isVisible });
  favicons.notePending('icon');
  await clock.advance(600_000);
  expect([favicons.pending.get().size, loadsImage.mock.calls.length]).toEqual([1, 0]);
  isVisible = true;
  favicons.noteWindowFocus();
  await clock.advance(600_000);
  expect([favicons.pending.get().size, loadsImage.mock.calls.length]).toEqual([0, 2]);
});

test('the newest query wins, and older matches join its own', async () => {
  const clock = createManualClock();
  const { call, answers } = heldCall<SearchPage<string>>();
  const search = createTranscriptSearch('search', call, clock);
  const answer = (index: number, match: string, continuation: string | null) => {
    answers[index]?.resolve({ matches: [match], coverage: { isComplete: !continuation, continuation } });
    return clock.advance(0);
  };
  for (const query of ['ti', 'tide']) {
    search.setQuery(query);
    await clock.advance(1000);
  }
  await answer(1, 'high tide', 'back');
  await answer(0, 'time', null);
  search.searchOlder();
  search.searchOlder();
  await answer(2, 'low tide', null);
  expect(call.mock.lastCall?.[0]).toMatchObject({ query: 'tide', continuation: 'back' });
  expect(search.results.get()).toEqual({ status: 'ready', value: ['high tide', 'low tide'] });
  expect(search.metadata.get()).toEqual({ answeredQuery: 'tide', coverage: { kind: 'complete' } });
});

test('stored statuses that break a rule are skipped', () => {
  const good = { url: 'u', title: 'Fix', status: 'open', persistedAt: 1 };
  const entries = [
    null,
    { ...good, status: 'lost' },
    { ...good, title: '' },
    good,
    { ...good, title: 'Twice' },
  ];
  expect(parseStoredStatuses({ entries })).toEqual({ entries: [good] });
});
