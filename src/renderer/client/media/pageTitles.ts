import type { PageTitleChange } from '../../../contracts/host/mainEdgeEvents.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';

type Page = PageTitleChange['page'];

const keyOf = (page: Page) => (page.kind === 'canvas' ? page.canvasId : `${page.storeId}/${page.documentId}`);

export type PageTitles = ReturnType<typeof createPageTitles>;

/** Host and backend both tell of renamed pages, in any order. The newest title wins. */
export function createPageTitles() {
  const newestAtMs = new Map<string, number>();
  const changes = createListeners<[page: Page, title: string]>();
  const writes = createListeners<[page: Page]>();
  return {
    ingest({ page, title, atMs, contentChanged }: PageTitleChange & { contentChanged?: boolean }): void {
      if (contentChanged) writes.tell(page);
      if (title === '' || atMs <= (newestAtMs.get(keyOf(page)) ?? -Infinity)) return;
      newestAtMs.set(keyOf(page), atMs);
      changes.tell(page, title);
    },
    subscribeChanges: changes.add,
    subscribeWrites: writes.add,
    reset: () => newestAtMs.clear(),
  };
}
