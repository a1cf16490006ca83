import { useMemo } from 'react';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { entriesForTask } from '../../client/entries/taskEntries.ts';
import { mapReadState } from '../../client/reads/readStates.ts';
import type { TranscriptSnapshot } from '../../client/transcript/snapshot.ts';
import { agentSessionIdOf } from '../../client/transcript/viewedSession.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

/** A session's transcript with only the entries of one task in `read` and `entries`. */
export interface TaskTranscript extends TranscriptSnapshot {
  sessionId: string;
  sessionEntries: readonly TranscriptEntry[];
}

// LATER(side-thread): the thread view reads its entries by this.
export function useTaskTranscript({ agentId, taskId }: { agentId: string; taskId: string }): TaskTranscript {
  const { roster, transcript } = useClient();
  const sessionId = useStoreSelector(roster.snapshots, ({ agentsById }) =>
    agentSessionIdOf(agentsById.get(agentId)),
  );
  const snapshot = useStore(transcript.snapshotsFor(agentId, { sessionId }));
  const sessionEntries = snapshot.entries;
  const entries = useMemo(() => entriesForTask(sessionEntries, taskId), [sessionEntries, taskId]);
  return useMemo(
    () => ({
      ...snapshot,
      read: mapReadState(snapshot.read, () => entries),
      entries,
      sessionId,
      sessionEntries,
    }),
    [snapshot, entries, sessionId, sessionEntries],
  );
}
