import type { LibraryPage, LibraryPages } from '../../../contracts/host/library.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { viewOf } from '../../../foundation/resources/viewOf.ts';
import { createHostResource, type HostReadDeps, refreshIfRead } from '../reads/hostReads.ts';
import type { ChangedPage, PageShareChange } from './pageCache.ts';
import { type NamedPage, samePageKey } from './pageLookups.ts';

/** All pages in the user's own store. */
export function createPageIndex(deps: HostReadDeps & { includeDocuments: boolean }) {
  const { desktop, includeDocuments } = deps;
  let readsInFlight = 0;
  const resource = createHostResource<LibraryPages>(deps, {
    domain: 'media',
    operation: 'listLibraryPages',
    // Nobody tells of new pages, so each search reads again.
    freshMs: 0,
    quietRevalidation: {
      isSameValue: (a, b) => structuralEquals({ ...a, listedAtMs: 0 }, { ...b, listedAtMs: 0 }),
    },
    async read(signal) {
      readsInFlight++;
      try {
        return await desktop.listLibraryPages({ includeDocuments }, { signal });
      } finally {
        readsInFlight--;
      }
    },
  });

  function changePages(change: (pages: LibraryPage[]) => LibraryPage[]): void {
    const shown = shownValue(resource.snapshots.get());
    const isReading = readsInFlight > 0;
    if (shown) resource.ingest({ ...shown, pages: change(shown.pages) });
    // The listing on its way was made before the change.
    if (isReading) void resource.refresh();
  }
  const changePage = (key: string, change: (page: LibraryPage) => LibraryPage) =>
    changePages((pages) => pages.map((page) => (samePageKey(page) === key ? change(page) : page)));
  const keyOf = (page: ChangedPage) =>
    page.kind === 'canvas' ? canvasKeyOf(page.canvasId) : samePageKey(page);

  return {
    snapshots: resource.snapshots,
    isSettled: viewOf(
      resource.snapshots,
      (state) => state.status !== 'loading' || state.previous !== undefined,
    ),
    load: () => void resource.load(),
    refresh: () => void resource.refresh(),
    setTitle: (page: ChangedPage, title: string) => changePage(keyOf(page), (known) => ({ ...known, title })),
    noteWritten: () => refreshIfRead(resource),
    patchShare: (page: NamedPage, change: PageShareChange) =>
      changePage(samePageKey(page), (known) => ({ ...known, ...change })),
    removeCanvas: ({ canvasId }: { canvasId: string }) =>
      changePages((pages) => pages.filter((page) => samePageKey(page) !== canvasKeyOf(canvasId))),
    noteReconnect: resource.expire,
    reset: resource.reset,
    dispose: resource.dispose,
  };
}

const canvasKeyOf = (canvasId: string) => samePageKey({ kind: 'active-user-store-canvas', canvasId });
