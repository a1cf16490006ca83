import { useMemo } from 'react';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';
import { type Reaction, shownReactionsOf } from './entryReactions.ts';
import { type ReactionPlace, reactionKeyOf } from './reactionSends.ts';

/** An entry's reactions, with the viewer's last tap. */
export function useShownReactions(chat: Omit<ReactionPlace, 'entryId'>, entry: TranscriptEntry): Reaction[] {
  const key = reactionKeyOf({ ...chat, entryId: entry.id });
  const pending = useStoreSelector(useClient().reactionSends.pending, (all) => all.get(key));
  return useMemo(() => shownReactionsOf(entry, pending), [entry, pending]);
}
