import type { PageReference } from '../../../contracts/host/pages.ts';
import type { LibraryPage } from '../../../contracts/host/library.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { ClientError, type ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { ClientSession } from '../clientModule.ts';
import type { PageNews } from './pageNews.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import {
  applyPageLookupResult,
  lookupKeyOf,
  type PageLookup,
  type PageLookupResult,
  type PageLookups,
  type NamedPage,
  samePageKey,
} from './pageLookups.ts';

/** The fields of a page that change when it is shared. */
export type PageShareChange = Partial<Pick<LibraryPage, 'visibility' | 'canShareToTeam'>> & {
  canSharePublic?: boolean;
  pageUrl?: string | null;
};

export type ChangedPage = Parameters<Parameters<PageNews['subscribeChanges']>[0]>[0];

export interface PageCacheDeps {
  desktop: Pick<DesktopClient, 'resolveLibraryPages'>;
  session: Pick<ClientSession, 'accountScope'>;
  pageTitles: Pick<PageNews, 'titleOf'>;
  includeDocuments: boolean;
}

const REFS_PER_CALL = 100;

/** For a lookup that the host couldn't do, or a reply that leaves the page out. */
const LOOKUP_FAILED: ClientFailure = {
  code: 'library/page-lookup-failed',
  boundary: 'host',
  retry: { owner: 'libraryPages', command: 'refresh' },
};

/** What is known of the pages that conversations and pins refer to. Those asked for together are read together. */
export function createPageCache(deps: PageCacheDeps) {
  const lookups = createCell<PageLookups>(new Map(), { name: 'library-pages' });
  const followed = new Map<symbol, readonly PageReference[]>();
  const waiting = new Map<string, PageReference>();
  /** By page, how often its share has been changed here. */
  const shareChanges = new Map<string, number>();
  let watchers = 0;
  let isConnected = false;

  const put = (changes: Iterable<readonly [string, PageLookup]>) =>
    lookups.set(new Map([...lookups.get(), ...changes]));

  function ask(refs: readonly PageReference[]): void {
    if (!isConnected || refs.length === 0) return;
    if (waiting.size === 0) queueMicrotask(resolveWaiting);
    for (const ref of refs) waiting.set(lookupKeyOf(ref), ref);
    const unknown = refs.map(lookupKeyOf).filter((key) => !lookups.get().has(key));
    if (unknown.length > 0) put(unknown.map((key) => [key, { status: 'resolving' }]));
  }

  function resolveWaiting(): void {
    const refs = [...waiting.values()];
    waiting.clear();
    for (let from = 0; from < refs.length; from += REFS_PER_CALL)
      void resolve(refs.slice(from, from + REFS_PER_CALL));
  }

  async function resolve(refs: PageReference[]): Promise<void> {
    const account = deps.session.accountScope();
    const changesBefore = new Map(shareChanges);
    let results: readonly (PageLookupResult | { status: 'failed' })[] = [];
    let failure = LOOKUP_FAILED;
    try {
      const { includeDocuments } = deps;
      results = await deps.desktop.resolveLibraryPages({ refs, includeDocuments }, { signal: account });
    } catch (error) {
      if (error instanceof ClientError) ({ failure } = error);
      else captureError(error, { area: 'library-pages' });
    }
    if (account.aborted) return;
    put(
      refs.map((ref, index) => {
        const key = lookupKeyOf(ref);
        const page = samePageKey(ref);
        const found = results[index];
        const result = !found || found.status === 'failed' ? { status: 'failed' as const, failure } : found;
        return [
          key,
          applyPageLookupResult(result, lookups.get().get(key), {
            keepsVisibility: shareChanges.get(page) !== changesBefore.get(page),
            title: result.status === 'found' ? deps.pageTitles.titleOf(result.page) : undefined,
          }),
        ];
      }),
    );
  }

  const allFollowed = () => [...followed.values()].flat();
  const refresh = () => ask(allFollowed());
  const refreshWatched = () => {
    if (watchers > 0) refresh();
  };
  const changePages = (
    page: Parameters<typeof samePageKey>[0],
    change: (known: LibraryPage) => LibraryPage,
  ) =>
    put(
      [...lookups.get()].flatMap(([key, lookup]) =>
        lookup.status === 'found' && samePageKey(lookup.page) === samePageKey(page)
          ? [[key, { ...lookup, page: change(lookup.page) }] as const]
          : [],
      ),
    );

  return {
    lookups: lookups as CellView<PageLookups>,
    /** Keeps these known until released. */
    follow(refs: readonly PageReference[]) {
      const key = Symbol('follower');
      followed.set(key, refs);
      ask(refs.filter((ref) => !lookups.get().has(lookupKeyOf(ref))));
      return () => void followed.delete(key);
    },
    /** While somebody looks at pages, they are read again when that may matter. */
    retain() {
      // The list may have stood unwatched for long.
      if (watchers++ === 0) refresh();
      let isHeld = true;
      return () => {
        if (isHeld) watchers--;
        isHeld = false;
      };
    },
    refresh,
    setTitle: (page: ChangedPage, title: string) =>
      changePages(withStore(page), (known) => ({ ...known, title })),
    noteWritten: (page: ChangedPage) =>
      ask(allFollowed().filter((ref) => samePageKey(ref) === samePageKey(withStore(page)))),
    patchShare(page: NamedPage, change: PageShareChange) {
      const key = samePageKey(page);
      shareChanges.set(key, (shareChanges.get(key) ?? 0) + 1);
      changePages(page, (known) => ({ ...known, ...change }));
    },
    removeCanvas({ canvasId }: { canvasId: string }) {
      const removed = samePageKey({ kind: 'active-user-store-canvas', canvasId });
      put(
        [...lookups.get()].flatMap(([key, lookup]) =>
          lookup.status === 'found' && samePageKey(lookup.page) === removed
            ? [[key, { status: 'absent', isGone: true }] as const]
            : [],
        ),
      );
    },
    connect() {
      isConnected = true;
      refresh();
    },
    noteReconnect: refreshWatched,
    reset() {
      isConnected = false;
      waiting.clear();
      shareChanges.clear();
      lookups.set(new Map());
    },
  };
}

/** A change of a canvas names no store. */
const withStore = (page: ChangedPage): PageReference =>
  page.kind === 'canvas' ? { kind: 'active-user-store-canvas', canvasId: page.canvasId } : page;
