import { useMemo, useState } from 'react';
import { useViewedSessionId } from '../../client/selection/useViewedSessionId.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { createLibraryCollector, type LibraryContents } from './collectMedia.ts';
import { olderHistoryOf, type OlderPages } from './olderHistory.ts';

export interface LibraryMedia extends LibraryContents {
  agentId: string;
  /** Names the conversation that is read. */
  transcriptKey: string;
  isSettled: boolean;
  newestEntryId: string | undefined;
  olderPages: OlderPages;
}

/** What a Bot has posted in the conversation that the user reads. */
export function useLibraryMedia(agentId: string): LibraryMedia {
  const { transcript } = useClient();
  const sessionId = useViewedSessionId(agentId);
  const chat = transcript.snapshotsFor(agentId, { sessionId });
  const [collect] = useState(createLibraryCollector);
  const select = useMemo(
    () =>
      ({ entries }: ReturnType<typeof chat.get>) =>
        collect(entries),
    [collect],
  );
  const contents = useStoreSelector(chat, select, Object.is);
  const isSettled = useStoreSelector(
    chat,
    ({ loadState, isShowingRestoredTranscript }) => loadState === 'ready' && !isShowingRestoredTranscript,
  );
  const newestEntryId = useStoreSelector(chat, ({ entries }) => entries.at(-1)?.id);
  const olderPages = useMemo(
    () => ({ state: () => olderHistoryOf(chat.get()), load: () => chat.get().loadOlder('library') }),
    [chat],
  );
  return {
    ...contents,
    agentId,
    transcriptKey: `${agentId}/${sessionId}`,
    isSettled,
    newestEntryId,
    olderPages,
  };
}
