import type { EntryOfKind, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';

/** Another agent's message has the user's role too, but isn't the user's to edit. */
export const isUserMessage = (entry: TranscriptEntry | undefined): entry is EntryOfKind<'message'> =>
  entry?.kind === 'message' && entry.role === 'user' && !entry.fromAgent;

/** The part of the conversation that a roll-back takes away. */
export function blockedEntries(
  entries: readonly TranscriptEntry[],
  fromSeq?: number,
): readonly TranscriptEntry[] {
  const numbered = entries
    .filter(({ seq }) => fromSeq !== undefined && seq !== undefined && seq >= fromSeq)
    .toSorted((one, other) => one.seq! - other.seq!);
  return numbered.length > 0 ? numbered : newestUserRun(entries, fromSeq);
}

/** What the user wrote in it. */
export const blockedMessageText = (blocked: readonly TranscriptEntry[]): string =>
  blocked
    .filter(isUserMessage)
    .map(({ content }) => content)
    .filter(Boolean)
    .join('\n\n');

function newestUserRun(entries: readonly TranscriptEntry[], fromSeq = -Infinity): readonly TranscriptEntry[] {
  const endsRun = (entry: TranscriptEntry) =>
    (entry.seq ?? Infinity) < fromSeq ||
    !(entry.kind === 'notice' || entry.kind === 'user-attachment' || isUserMessage(entry));
  return entries.slice(entries.findLastIndex(endsRun) + 1);
}
