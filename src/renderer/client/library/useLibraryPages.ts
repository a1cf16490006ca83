import { useMemo } from 'react';
import type { LibraryDoc, LibraryPage } from '../../../contracts/host/library.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import type { ReadView } from '../reads/readView.tsx';
import { useStoreRead } from '../reads/useStoreRead.ts';
import { useClient } from '../useClient.tsx';
import { text } from './messages.ts';

const PAGES = { name: 'library-pages', copy: text.pagesFailed };
const DOCS = { name: 'library-docs', copy: text.docsFailed };
const TEAM_PAGES = { name: 'library-team-pages', copy: text.pagesFailed };

/** All pages of the user. */
export function useLibraryPages({ includeDocuments }: { includeDocuments: boolean }) {
  const { index } = useClient().libraryPagesFor({ includeDocuments });
  const read = useStoreRead(PAGES, index.snapshots, index.refresh);
  const pages: ReadView<LibraryPage[]> = useMemo(() => read.map(({ pages: listed }) => listed), [read]);
  return { pages, isSettled: useStore(index.isSettled), load: index.load };
}

/** What a Bot has touched in other services. */
export function useLibraryDocs(bot: { agentId: string } | null) {
  const store = useClient().libraryDocs.storeFor(bot);
  const read = useStoreRead(DOCS, store.snapshots, store.refresh);
  const docs: ReadView<LibraryDoc[]> = useMemo(() => read.map(({ docs: listed }) => listed), [read]);
  return { docs, snapshots: store.snapshots, retain: store.retain };
}

/** What teammates have made with a team's Bot. */
export function useLibraryTeamPages(bot: { agentId: string } | null) {
  const store = useClient().libraryTeamPages.storeFor(bot);
  const read = useStoreRead(TEAM_PAGES, store.snapshots, store.refresh);
  const pages: ReadView<LibraryPage[]> = useMemo(() => read.map(({ pages: listed }) => listed), [read]);
  return { pages, snapshots: store.snapshots, retain: store.retain };
}
