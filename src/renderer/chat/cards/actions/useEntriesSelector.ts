import { useMemo } from 'react';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { useTranscriptInteractions } from '../../entry-views/pieces/TranscriptInteractions.tsx';
import { createSteadyEntries } from '../../plane/models/useSteadyEntries.ts';

type Entries = readonly TranscriptEntry[];

/**
 * What a card finds in its whole conversation. The search isn't repeated for a streamed word, and the card renders
 * only when the result changes. `key` and `find` must stay the same from one render to the next.
 */
export function useEntriesSelector<Key, Value>(key: Key, find: (entries: Entries, key: Key) => Value): Value {
  const { agentId, sessionId } = useTranscriptInteractions();
  const select = useMemo(() => {
    const steadyOf = createSteadyEntries();
    let last: { entries: Entries; value: Value } | undefined;
    return (snapshot: { entries: Entries }) => {
      const entries = steadyOf(snapshot.entries);
      if (last?.entries !== entries) last = { entries, value: find(entries, key) };
      return last.value;
    };
  }, [key, find]);
  return useStoreSelector(useClient().transcript.snapshotsFor(agentId, { sessionId }), select);
}
