import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { isPendingRequest } from '../../client/entries/targetedAsk.ts';

type Entries = readonly TranscriptEntry[];

/** Asks share a key when they want one person's permission for one connector through one line of a room. */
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

const NONE_PENDING: Entries = [];

/** Moves replies behind what they answer. Those whose entry isn't loaded are withheld. The same list when none moves. */
export function placeReplies(
  entries: Entries,
  leaveInPlace: ReadonlySet<string>,
): { entries: Entries; pending: Entries } {
  const positions = new Map(entries.map(({ id }, index) => [id, index]));
  const pending: TranscriptEntry[] = [];
  const behind = new Map<number, TranscriptEntry[]>();
  const taken = new Set<TranscriptEntry>();
  for (const [index, entry] of entries.entries()) {
    if (entry.replyTo === undefined || leaveInPlace.has(entry.id)) continue;
    const replyIndex = positions.get(entry.replyTo);
    if (replyIndex !== undefined && replyIndex >= index) continue;
    taken.add(entry);
    if (replyIndex === undefined) pending.push(entry);
    else behind.set(replyIndex, [...(behind.get(replyIndex) ?? []), entry]);
  }
  const placed = entries.flatMap((entry, index) => [
    ...(taken.has(entry) ? [] : [entry]),
    ...(behind.get(index) ?? []),
  ]);
  const isSame = pending.length === 0 && placed.every((entry, index) => entry === entries[index]);
  return isSame ? { entries, pending: NONE_PENDING } : { entries: placed, pending };
}
