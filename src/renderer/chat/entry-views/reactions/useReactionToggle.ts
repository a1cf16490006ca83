import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { normalizeSessionId } from '../../../../foundation/model/bots/sessionIds.ts';
import { shownReactionsOf } from '../../../client/reactions/entryReactions.ts';
import { reactionKeyOf } from '../../../client/reactions/reactionSends.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useViewedSessionId } from '../../../client/selection/useViewedSessionId.ts';
import { useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';
import { reactorOf } from './aggregateReactions.ts';
import { shiftSiblingsOnResize } from './reactionShifts.ts';

/** `control` is what was pressed, or another element of the entry's row. */
export function useReactionToggle(entry: TranscriptEntry): (emoji: string, control: Element | null) => void {
  const { reactionSends } = useClient();
  const { agentId, sessionId, viewer } = useTranscriptInteractions();
  // The sync waits for the entry's update, and only a stored entry of the viewed session is sure to get one.
  const isSynced = useViewedSessionId(agentId) === normalizeSessionId(sessionId) && entry.seq !== undefined;
  return (emoji, control) => {
    const row = control?.closest('[data-row-id]');
    if (row) shiftSiblingsOnResize(row);
    const request = { agentId, sessionId, entryId: entry.id, emoji };
    const reactor = reactorOf(viewer);
    const shown = shownReactionsOf(entry, reactionSends.pending.get().get(reactionKeyOf(request)));
    const isPresent = shown.some((reaction) => reaction.emoji === emoji && reactor.isMine(reaction.by));
    reactionSends.noteTap({ ...request, expectedPresent: !isPresent, by: reactor.by });
    if (isSynced) reactionSends.toggleReaction({ ...request, entry, reactor });
    else reactionSends.reactToMessage(request);
  };
}
