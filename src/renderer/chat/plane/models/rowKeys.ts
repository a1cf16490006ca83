import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { rowCacheKey as entrySignatureOf } from '../../rows/entryCacheKey.ts';
import { attachmentKeyOf, bubbleIdOf } from '../../rows/entryTraits.ts';
import { entriesOfRow, rowKeyOf, type TranscriptRow } from '../../rows/transcriptRow.ts';
import type { RowIdentity } from '../../scroller/layout/types.ts';

/** The keys by which the engine finds the row being read again, after it was confirmed, split or grouped. */
export function rowIdentityOf(row: TranscriptRow, unreadBoundaryAt: number | null): RowIdentity {
  const stableKey = rowKeyOf(row);
  return {
    stableIdentity: stableKey,
    rowKey: row.kind === 'entry' ? bubbleIdOf(row.entry) : stableKey,
    collapseStableKey: collapseKeyOf(row, unreadBoundaryAt) ?? stableKey,
    bubbleIds: entriesOfRow(row).map(bubbleIdOf),
  };
}

function collapseKeyOf(row: TranscriptRow, unreadBoundaryAt: number | null): string | null {
  if (row.kind === 'unread-divider') return `unread-divider@${unreadBoundaryAt ?? 'none'}`;
  const groupKey = row.kind === 'attachment-group' && row.entries[0] ? attachmentKeyOf(row.entries[0]) : null;
  return groupKey && `attachment-group:${groupKey}`;
}

/** Equal for rows that show the same, also in another showing of the conversation. It reads the row's whole text. */
export function rowCacheKey(row: TranscriptRow): string {
  const head = [row.kind, rowKeyOf(row)];
  if (row.kind === 'timestamp') return [...head, row.label, row.timestampMs].join('||');
  if (row.kind === 'unread-divider') return head.join('||');
  const run =
    row.kind === 'text-run' ? [`run:${row.id}:${row.run.kind}${row.run.isLast ? ':last' : ''}`] : [];
  const stacks = row.kind === 'entry' ? [...(row.autoReviewStack ?? []), ...(row.draftStack ?? [])] : [];
  const signatures = [...entriesOfRow(row), ...stacks].map(entrySignatureOf);
  return [...head, `break:${row.precedingBreakEntry?.id ?? ''}`, ...run, ...signatures].join('||');
}

/** Grows while the entry streams. Null for one that doesn't, whatever its kind. */
export function streamingLengthOf(entry: TranscriptEntry | undefined): number | null {
  if (entry?.kind === 'message')
    return entry.isStreaming ? entry.content.length + (entry.richText?.length ?? 0) : null;
  if (entry?.kind !== 'send-message' || !entry.streaming) return null;
  const { content } = entry.message;
  // A text isn't serialised for each of its words.
  return typeof content === 'string' ? content.length : JSON.stringify(entry.message).length;
}
