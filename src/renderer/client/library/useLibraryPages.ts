import { useCallback, useEffect, useMemo } from 'react';
import type { LibraryDoc, LibraryPage } from '../../../contracts/host/library.ts';
import type { PageReference } from '../../../contracts/host/pages.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import type { LibraryStore } from './libraryLists.ts';
import type { ReadView } from '../reads/readView.tsx';
import { useStoreRead } from '../reads/useStoreRead.ts';
import { useClient } from '../useClient.tsx';
import { text } from './messages.ts';
import { combinePageLookups, lookupKeyOf, type PageLookups } from './pageLookups.ts';

const PAGES = { name: 'library-pages', copy: text.pagesFailed };
const DOCS = { name: 'library-docs', copy: text.docsFailed };
const TEAM_PAGES = { name: 'library-team-pages', copy: text.teamPagesFailed };

/** All pages of the user. */
export function useLibraryPages({ includeDocuments }: { includeDocuments: boolean }) {
  const { index } = useClient().libraryPagesFor({ includeDocuments });
  const read = useStoreRead(PAGES, index.snapshots, index.refresh);
  const pages: ReadView<LibraryPage[]> = useMemo(() => read.map(({ pages: listed }) => listed), [read]);
  return { pages, isSettled: useStore(index.isSettled), load: index.load };
}

/** Gives the same object until its content changes. */
function createReferredView(lookups: CellView<PageLookups>, refs: readonly PageReference[]) {
  let last: { of: PageLookups; read: ReadState<readonly LibraryPage[]> } | null = null;
  return {
    get() {
      const of = lookups.get();
      if (last?.of === of) return last.read;
      const next = combinePageLookups(of, refs);
      last = { of, read: last && structuralEquals(last.read, next) ? last.read : next };
      return last.read;
    },
    subscribe: lookups.subscribe,
  };
}

/** The pages that `refs` name, followed for as long as the component is mounted. Keep `refs` stable. */
export function useReferencedPages(refs: readonly PageReference[], includeDocuments: boolean) {
  const { cache, commands } = useClient().libraryPagesFor({ includeDocuments });
  useEffect(() => commands.retain(), [commands]);
  useEffect(() => commands.follow(refs), [commands, refs]);
  const snapshots = useMemo(() => createReferredView(cache.lookups, refs), [cache, refs]);
  return {
    pages: useStoreRead(PAGES, snapshots, cache.refresh),
    isPending: useStoreSelector(snapshots, ({ status }) => status === 'loading'),
    deleted: useStoreSelector(cache.lookups, (lookups) =>
      refs.filter((ref) => {
        const lookup = lookups.get(lookupKeyOf(ref));
        return lookup?.status === 'absent' && lookup.isGone;
      }),
    ),
  };
}

/** Reads a Bot's list for as long as it is shown. */
function useBotsList<T>(definition: typeof DOCS, { snapshots, refresh, retain }: LibraryStore<T>) {
  useEffect(() => retain(), [retain]);
  const reread = useCallback(() => void refresh(), [refresh]);
  return useStoreRead(definition, snapshots, reread, { reread });
}

/** What a Bot has touched in other services. */
export const useLibraryDocs = (bot: { agentId: string } | null): ReadView<LibraryDoc[]> =>
  useBotsList(DOCS, useClient().libraryDocs.storeFor(bot)).map(({ docs }) => docs);

/** What teammates have made with a team's Bot. */
export const useLibraryTeamPages = (bot: { agentId: string } | null): ReadView<LibraryPage[]> =>
  useBotsList(TEAM_PAGES, useClient().libraryTeamPages.storeFor(bot)).map(({ pages }) => pages);
