import { useEffect, useMemo } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { TranscriptSearch } from '../../client/lookups/transcriptSearch.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import type { PaletteItem } from './paletteItem.ts';
import { type CoverageNote, paletteSearchCoverage, SCANS } from './searchCoverage.ts';

function useSearch<Match>({ results, metadata, setQuery, searchOlder, retry }: TranscriptSearch<Match>) {
  return { results: useStore(results), ...useStore(metadata), setQuery, searchOlder, retry };
}

const useMessageSearch = () => useSearch(useClient().messageSearch);
const useMediaSearch = () => useSearch(useClient().mediaSearch);

export interface RemoteSearch {
  items: readonly PaletteItem[];
  /** The items are still those of an earlier query. */
  isStale: boolean;
  isSearching: boolean;
  hasFailed: boolean;
  note: CoverageNote | null;
  searchOlder(): void;
  retry(): void;
}

/** An address that the end of a snippet has cut off leads nowhere, and isn't taken. */
const linksIn = (snippet: string) =>
  (snippet.match(/https?:\/\/[^\s<>"]+/g) ?? [])
    .filter((url) => !/(?:…|\.{3})$/.test(url))
    .map((url) => url.replace(/[).,;:!?]+$/, ''))
    .filter((url) => URL.canParse(url));

/** Searches all conversations for as long as the caller is mounted. An empty query searches nothing. */
export function useRemoteSearch(query: string): RemoteSearch {
  const { messageSearch, mediaSearch } = useClient();
  const messages = useMessageSearch();
  const media = useMediaSearch();
  useEffect(() => {
    for (const search of [messageSearch, mediaSearch]) search.setQuery(query);
  }, [messageSearch, mediaSearch, query]);
  useEffect(
    () => () => {
      for (const search of [messageSearch, mediaSearch]) search.reset();
    },
    [messageSearch, mediaSearch],
  );

  const matches = shownValue(messages.results);
  const files = shownValue(media.results);
  const items = useMemo<PaletteItem[]>(
    () => [
      ...(matches ?? []).map((match) => ({ kind: 'message' as const, match })),
      ...(files ?? []).map((file) => ({ kind: 'file' as const, file })),
      ...(matches ?? [])
        .flatMap(({ snippet }) => linksIn(snippet))
        .map((url) => ({ kind: 'link' as const, link: { url } })),
    ],
    [matches, files],
  );
  const both = [messages, media];
  const isStale = both.some(({ answeredQuery }) => answeredQuery !== query.trim());
  const hasFailed = both.some(({ results }) => results.status === 'failed');
  return {
    items,
    isStale,
    hasFailed,
    isSearching: isStale && !hasFailed,
    note: paletteSearchCoverage({
      isFiltered: query.trim() !== '',
      sources: SCANS,
      scans: { messages: messages.coverage, media: media.coverage },
      matchCounts: { messages: matches?.length ?? 0, media: files?.length ?? 0 },
    }),
    searchOlder() {
      for (const search of both) search.searchOlder();
    },
    retry() {
      for (const search of both) search.retry();
    },
  };
}
