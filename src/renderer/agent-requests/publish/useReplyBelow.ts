import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { useEntriesSelector } from '../../chat/cards/actions/useEntriesSelector.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { roleClassOf } from '../../chat/rows/entryTraits.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

const replyIdOf = (entries: readonly TranscriptEntry[], entryId: string) =>
  entries
    .slice(entries.findLastIndex(({ id }) => id === entryId) + 1)
    .find((entry) => roleClassOf(entry) === 'user')?.id;

/** The state of the first message that the user wrote after an entry. */
export function useReplyBelow(entryId: string): 'none' | 'undelivered' | 'delivered' {
  const { agentId, sessionId } = useTranscriptInteractions();
  const replyId = useEntriesSelector(entryId, replyIdOf);
  return useStoreSelector(useClient().transcript.snapshotsFor(agentId, { sessionId }), ({ sendStates }) => {
    if (replyId === undefined) return 'none';
    return sendStates.has(replyId) ? 'undelivered' : 'delivered';
  });
}
