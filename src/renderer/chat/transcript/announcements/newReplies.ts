import type { SendMessageEntry, TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';

/**
 * Creates a reader, which returns what the Bots have said in full since its last call. The first call only finds its
 * place.
 */
export function createNewReplyReader(): (entries: readonly TranscriptEntry[]) => SendMessageEntry[] {
  /** All up to this sequence has been heard. Older pages lie below it, and so are never read out. */
  let heardSeq: number | undefined;
  return (entries) => {
    const isFirst = heardSeq === undefined;
    const newestSeq = entries.findLast(({ seq }) => seq !== undefined)?.seq ?? -1;
    // A cleared conversation may count from the start again.
    const from = Math.min(heardSeq ?? Infinity, newestSeq);
    const replies = entries
      .slice(
        entries.findLastIndex(({ seq }) => seq !== undefined && (isFirst ? seq < from : seq <= from)) + 1,
      )
      .filter((entry) => entry.kind === 'send-message');
    const growingAt = replies.findIndex(({ streaming }) => streaming);
    heardSeq = growingAt === -1 ? newestSeq : (replies[growingAt]!.seq ?? newestSeq) - 1;
    if (isFirst) return [];
    return growingAt === -1 ? replies : replies.slice(0, growingAt);
  };
}
