import { useDeferredValue, useMemo } from 'react';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { type FindMatches, findMatches, loweredRowTextsOf } from './findMatches.ts';

export interface FindScan {
  /** The query that `matches` belongs to. On a long transcript it lags behind the typing. */
  matchQuery: string;
  deferredQuery: string;
  matches: FindMatches;
  /** The texts of these very entries were read ahead. */
  isScanWarm: boolean;
}

const LONG_FROM_ENTRIES = 500;

export function useFindInChatScan(
  entries: readonly TranscriptEntry[],
  query: string,
  { locale }: Texts,
): FindScan {
  const isLong = entries.length > LONG_FROM_ENTRIES;
  const deferredQuery = useDeferredValue(query);
  const matchQuery = isLong ? deferredQuery : query;
  const entriesToWarm = useDeferredValue(isLong ? null : entries, null);
  const warmed = useMemo(() => {
    for (const entry of entriesToWarm ?? []) loweredRowTextsOf(entry, locale);
    return entriesToWarm;
  }, [entriesToWarm, locale]);
  const matches = useMemo(() => findMatches(entries, matchQuery, locale), [entries, matchQuery, locale]);
  return { matchQuery, deferredQuery, matches, isScanWarm: warmed === entries };
}
