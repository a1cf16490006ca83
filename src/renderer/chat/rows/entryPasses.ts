import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { isPendingRequest } from '../../client/entries/targetedAsk.ts';

type Entries = readonly TranscriptEntry[];

/** The same for asks that want one person's leave for one connector through one line of a room. */
export function targetedAskKeyOf(entry: TranscriptEntry): string | null {
  if (entry.kind !== 'send-message' || !isUnknownRecord(entry.message.ask)) return null;
  const parts = [entry.targeted?.forUser?.authId, entry.message.ask.serverId, entry.targeted?.roomLineId];
  return parts.includes(undefined) ? null : JSON.stringify(parts);
}

/**
 * Keeps one of repeated asks: the newest that still waits, or else the newest. Gives the same list when
 * nothing repeats.
 */
export function dedupeTargetedAsks(entries: Entries): Entries {
  const asks = entries.filter((entry): entry is SendMessageEntry => targetedAskKeyOf(entry) !== null);
  const repeated = new Set<TranscriptEntry>(
    [...Map.groupBy(asks, targetedAskKeyOf).values()].flatMap((group) => {
      const kept = group.findLast(isPendingRequest) ?? group.at(-1);
      return group.filter((ask) => ask !== kept);
    }),
  );
  return repeated.size === 0 ? entries : entries.filter((entry) => !repeated.has(entry));
}
