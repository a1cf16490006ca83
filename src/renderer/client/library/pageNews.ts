import type { PageChange } from '../../../contracts/coordinator/watchChanges.ts';
import type { PageTitleChange } from '../../../contracts/host/mainEdgeEvents.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';

type Page = PageTitleChange['page'];

const keyOf = (page: Page) => (page.kind === 'canvas' ? page.canvasId : `${page.storeId}/${page.documentId}`);

export type PageNews = ReturnType<typeof createPageNews>;

/** Host and backend both tell of renamed pages, in any order. The newest title wins. */
export function createPageNews() {
  const newest = new Map<string, { title: string; atMs: number }>();
  const writtenAtMs = new Map<string, number>();
  const changes = createListeners<[page: Page, title: string]>();
  const writes = createListeners<[page: Page]>();
  const dataChanges = createListeners<[page: Page, sourceIds: readonly string[]]>();
  const gaps = createListeners();
  let gapAtMs = 0;
  return {
    ingest({ page, title, atMs, ...change }: PageTitleChange & Partial<PageChange>): void {
      if (change.contentChanged) {
        writtenAtMs.set(keyOf(page), atMs);
        writes.tell(page);
      }
      if (change.dataChangedIds) dataChanges.tell(page, change.dataChangedIds);
      if (title === '' || atMs <= (newest.get(keyOf(page))?.atMs ?? -Infinity)) return;
      newest.set(keyOf(page), { title, atMs });
      changes.tell(page, title);
    },
    /** Undefined until a change was heard of. */
    titleOf: (page: Page): string | undefined => newest.get(keyOf(page))?.title,
    /** When the newest known content came. */
    writtenAtMs: (page: Page): number | undefined => writtenAtMs.get(keyOf(page)),
    /** News stayed away for a while and isn't repeated: any page may have been written meanwhile. */
    noteGap(atMs: number): void {
      gapAtMs = atMs;
      gaps.tell();
    },
    subscribeGaps: gaps.add,
    /** Changes with the content, and after a gap in the news. */
    revisionOf: (page: Page): number => Math.floor(Math.max(writtenAtMs.get(keyOf(page)) ?? 0, gapAtMs)),
    subscribeChanges: changes.add,
    /** Tells of new content. */
    subscribeWrites: writes.add,
    /** Tells of new answers of a canvas's data sources. */
    subscribeDataChanges: dataChanges.add,
    reset() {
      newest.clear();
      writtenAtMs.clear();
      gapAtMs = 0;
    },
  };
}
