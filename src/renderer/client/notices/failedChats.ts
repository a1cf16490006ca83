import type { Stop } from '../../../foundation/ports/listeners.ts';
import { chatKeyOf } from '../entries/entryThreads.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';
import { logicalNonceOf } from '../transcript/nonces.ts';
import type { TranscriptMembers } from '../transcript/transcriptModule.ts';
import type { TraysStore } from './trays.ts';

/**
 * A failed turn names only its conversation, and its Bot may be at work in several chats of that. The Bot's row names
 * the turn's prompt, which is in one of them.
 */
export function placeFailures({
  trays,
  roster,
  transcript,
}: { trays: TraysStore } & Pick<RosterMembers, 'roster'> & Pick<TranscriptMembers, 'transcript'>): Stop {
  const place = () => {
    for (const failure of trays.turnFailures.get()) {
      const { agentId, sessionId, turnId, chatKey } = failure;
      const bot = roster.agentNow(agentId);
      const turn = [bot?.endedTurn, bot?.lastTurnSettlement].find((ended) => ended?.turnId === turnId);
      if (chatKey !== undefined || !turn) continue;
      const nonce = logicalNonceOf(turn.clientNonce);
      const prompt = transcript
        .conversationFor(agentId, { sessionId })
        .get()
        .entries.findLast(
          ({ clientNonce }) => clientNonce !== undefined && logicalNonceOf(clientNonce) === nonce,
        );
      if (prompt) trays.ingestTurnFailure({ ...failure, chatKey: chatKeyOf(sessionId, prompt) });
    }
  };
  const stops = [
    ...[roster.snapshots, trays.turnFailures].map(({ subscribe }) => subscribe(place)),
    // The failure may come before its chat has been read.
    transcript.observeEntriesFeed({ onPublished: place }),
  ];
  return () => stops.forEach((stop) => stop());
}
