import { useEffect, useEffectEvent, useState } from 'react';
import { isHiddenEntry } from '../../../../card-formats/hiddenEntries.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranscriptInteractions } from '../../entry-views/pieces/TranscriptInteractions.tsx';
import type { PlaneHandle } from '../../plane/planeHandle.ts';
import { isOwnEntry } from '../../rows/authorship.ts';
import { roleClassOf } from '../../rows/entryTraits.ts';

const NONE: ReadonlySet<string> = new Set();

/** How many messages have come while the reader was further up, until they reach the end. */
export function useArrivedBelow(plane: PlaneHandle, agentId: string, sessionId: string) {
  const { transcript } = useClient();
  const { viewer } = useTranscriptInteractions();
  const [arrived, setArrived] = useState(NONE);
  const isOwn = useEffectEvent((entry: Parameters<typeof isOwnEntry>[0]) => isOwnEntry(entry, viewer));
  useEffect(() => {
    const { bottom } = plane;
    const stopListening = transcript.listenToEntries(
      agentId,
      {
        onAppended(entry) {
          // An answer that has just begun has no words yet.
          const isShown = !isHiddenEntry(entry) || ('streaming' in entry && entry.streaming === true);
          const isMessage = roleClassOf(entry) !== 'other' && !isOwn(entry);
          if (isShown && isMessage && !bottom.isPinnedToBottom())
            setArrived((before) => new Set(before).add(entry.id));
        },
        onRemoved: (id) =>
          setArrived((before) => (before.has(id) ? new Set(before).difference(new Set([id])) : before)),
        onBaseline() {},
      },
      { sessionId },
    );
    const stopFollowing = bottom.subscribe(() => bottom.isPinnedToBottom() && setArrived(NONE));
    return () => {
      stopListening();
      stopFollowing();
    };
  }, [transcript, plane, agentId, sessionId]);
  return { count: arrived.size, forget: () => setArrived(NONE) };
}
