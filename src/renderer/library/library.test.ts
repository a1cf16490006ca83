import { expect, test, vi } from 'vitest';
import type { TranscriptEntry } from '../../card-formats/transcriptEntry.ts';
import type { LibraryPage } from '../../contracts/host/library.ts';
import { canvasLinkOf } from '../../foundation/model/links/canvasLinks.ts';
import { groupByAge } from './ageGroups.ts';
import { mergeLibraryItems, pinnedItemsOf, withoutRepeats } from './items.ts';
import { collectLibraryMedia, createLibraryCollector } from './media/collectMedia.ts';
import { createOlderHistoryPager, type OlderHistory } from './media/olderHistory.ts';
import { runsOfPinnedApps } from './sites/libraryApps.ts';

const storeId = 'store-aaaaaaaaaaaaaaaaaaaaaaaa';
let nextId = 0;
const said = (message: Record<string, unknown>, more = {}): TranscriptEntry =>
  ({
    kind: 'send-message',
    id: `${++nextId}`,
    timestampMs: nextId,
    message: { type: 'text', ...message },
    ...more,
  }) as TranscriptEntry;
const attached = (url: string, more = {}) => said({ type: 'attachment', url, ...more });
const sourceOf = (item: ReturnType<typeof collectLibraryMedia>[number]) =>
  `${item.kind} ${item.kind === 'link' ? item.url : item.name}`;

test('the media of a conversation, each once and newest first', () => {
  const entries = [
    attached('/a/moth.png'),
    attached('/a/walk.mp4'),
    said({ content: '![Pear](/a/pear.png) and https://fair.example/map' }),
    attached('/a/old/quotes.csv', { source_path: '/box/quotes.csv' }),
    attached('/a/new/quotes.csv', { source_path: '/box/quotes.csv', file_name: 'Quotes.csv' }),
    attached('/a/moth.png'),
    said({ content: 'Again: https://fair.example/map' }),
    { kind: 'message', id: 'user', role: 'user', content: 'https://mine.example' } as TranscriptEntry,
  ];
  expect(collectLibraryMedia(entries).map(sourceOf)).toEqual([
    'file Quotes.csv',
    'link https://fair.example/map',
    'image Pear',
    'video walk.mp4',
    'image moth.png',
  ]);
});

test('while a Bot writes, its library stays the same object', () => {
  const collect = createLibraryCollector();
  const picture = attached('/a/moth.png');
  const first = collect([picture]);
  expect(collect([picture, said({ content: 'https://fair.exam' }, { streaming: true })])).toBe(first);
  expect(collect([picture, said({ content: 'https://fair.example' })]).items).toHaveLength(2);
});

test('a link to a listed page or document isn’t listed again', () => {
  const [shown, hidden] = [canvasLinkOf(storeId, 'other'), canvasLinkOf(storeId, 'garden')];
  const sheet = 'https://docs.google.com/spreadsheets/d/1paperquotes2027x/edit#gid=0';
  const media = collectLibraryMedia([shown, hidden, sheet].map((content) => said({ content })));
  const doc = { provider: 'google-sheet', externalId: '1paperquotes2027x' };
  const left = withoutRepeats(media, {
    pages: [{ kind: 'active-user-store-canvas', canvasId: 'garden' }],
    docs: [doc as never],
  });
  expect(left.map(sourceOf)).toEqual([`link ${shown}`]);
});

test('a picture linking to a listed page isn’t listed, unless it was also posted on its own', () => {
  const linked = (name: string, canvasId: string) =>
    said({ content: `[![${name}](/a/${name}.png)](${canvasLinkOf(storeId, canvasId)})` });
  const media = collectLibraryMedia([
    linked('beds', 'garden'),
    linked('shed', 'other'),
    linked('pond', 'garden'),
    attached('/a/pond.png'),
  ]);
  const pages = [{ kind: 'active-user-store-canvas', canvasId: 'garden' } as const];
  const left = withoutRepeats(media, { pages, docs: [] });
  expect(left.map(sourceOf)).toEqual(['image pond', `link ${canvasLinkOf(storeId, 'other')}`, 'image shed']);
});

test('pinned items are shown even if their messages aren’t loaded', () => {
  const page = { kind: 'canvas', storeId, canvasId: 'a', updatedAtMs: 5 } as LibraryPage;
  const items = mergeLibraryItems({ pages: [page], media: [] });
  const pinned = pinnedItemsOf(
    [
      { kind: 'page', page: { kind: 'canvas', storeId, canvasId: 'a' } },
      { kind: 'media', media: { kind: 'image', source: '/a/moth.png', name: 'Moth', timestampMs: 1 } },
      { kind: 'app', key: 'gone' },
    ],
    items,
  );
  expect(pinned.map(({ kind }) => kind)).toEqual(['media', 'page']);
});

test('days begin at midnight', () => {
  const at = (day: number, hour: number) => ({ timestampMs: new Date(2027, 2, day, hour).getTime() });
  const items = [at(10, 0), at(9, 23), at(4, 0), at(3, 23), { timestampMs: null }];
  const groups = groupByAge(items, at(10, 9).timestampMs);
  expect(groups.map(({ key, items: held }) => `${key} ${held.length}`)).toEqual([
    'today 1',
    'week 2',
    'older 2',
  ]);
});

test('the library stops loading older history after ten pages until the user asks for more', async () => {
  let state: OlderHistory = 'more';
  const load = vi.fn(async () => {});
  const pager = createOlderHistoryPager({ state: () => state, load });
  const settled = async (count: number, isPaused: boolean) => {
    await vi.waitFor(() => expect(pager.isPaused.get()).toBe(isPaused));
    expect(load).toHaveBeenCalledTimes(count);
  };
  pager.noteInView(true);
  await settled(10, true);
  pager.noteInView(true);
  await settled(10, true);
  await pager.pullMore();
  await settled(20, true);
  pager.noteInView(false);
  pager.noteInView(true);
  await settled(30, true);
  state = 'none';
  await pager.pullMore();
  await settled(30, false);
});

test('the run of a pinned app is read from its key', () => {
  const pins = [
    { kind: 'app', key: 'app:run-1/prints' },
    { kind: 'external-doc', key: 'app:run-2/x' },
    { kind: 'app', key: 'gone' },
  ] as const;
  expect(runsOfPinnedApps(pins)).toEqual(['run-1']);
});
