import { isQuotedAbove, rowGapKind, rowPresentation } from '../../rows/adjacency.ts';
import { authorKeyOf, type MessageAuthorAttribution } from '../../rows/authorship.ts';
import { roleClassOf } from '../../rows/entryTraits.ts';
import { mainEntryOf, type TranscriptRow } from '../../rows/transcriptRow.ts';

/** The heights of what stands around a row's content, in px. The plane places rows by these before they are painted. */
export const rowMeasures = {
  /** Above every row but the next two. */
  basePx: 4,
  timestampRowPx: 54,
  unreadDividerPx: 46,
  systemLinePx: 20,
  authorLinePx: 22,
  replyQuotePx: 28,
  reactionsPx: 30,
  /** Top and bottom together. */
  bubbleBlockPaddingPx: 18,
  /** Padding of a bubble, left and right together. */
  bubbleInlinePaddingPx: 28,
  bubbleMaxShare: 0.82,
  bubbleMaxWidthPx: 560,
  /** Height of the activity line, with the space above it. */
  activityPx: 46,
} as const;

const BETWEEN_SPEAKERS_PX = 24;
const WITHIN_TURN_PX = 12;

/** The whole space above a row, `basePx` included. It is the row's padding: no observer reports a margin. */
export function rowPaddingPx(
  rows: readonly TranscriptRow[],
  index: number,
  viewer?: MessageAuthorAttribution,
): number {
  const [entry, previous] = [mainEntryOf(rows[index]), mainEntryOf(rows[index - 1])];
  if (!entry) return 0;
  // A timestamp or divider brings the space below it.
  if (!previous) return rowMeasures.basePx;
  if (roleClassOf(entry) === 'other')
    return roleClassOf(previous) === 'other' ? 2 * rowMeasures.basePx : WITHIN_TURN_PX + rowMeasures.basePx;
  const gap = rowGapKind(rows, index, viewer);
  // `rowGapKind` gives `none` for files that were sent together.
  const isFromNextSpeaker =
    rows[index]!.kind === 'attachment-group' && authorKeyOf(entry, viewer) !== authorKeyOf(previous, viewer);
  if (gap === 'author-name' || gap === 'group-gap' || isFromNextSpeaker) return BETWEEN_SPEAKERS_PX;
  const isBubble = rowPresentation(rows[index]!, viewer).role === 'user';
  return isBubble && gap === 'none' ? rowMeasures.basePx : WITHIN_TURN_PX;
}

/** All that stands above a row's content beyond `basePx`: space, author and quote. */
export function rowLeadingChromePx(
  rows: readonly TranscriptRow[],
  index: number,
  viewer?: MessageAuthorAttribution,
): number {
  const row = rows[index];
  if (!row || !mainEntryOf(row)) return 0;
  const authorPx = rowGapKind(rows, index, viewer) === 'author-name' ? rowMeasures.authorLinePx : 0;
  const { rendersReplyQuote } = rowPresentation(row, viewer, !isQuotedAbove(rows, index));
  const quotePx = rendersReplyQuote ? rowMeasures.replyQuotePx : 0;
  return rowPaddingPx(rows, index, viewer) - rowMeasures.basePx + authorPx + quotePx;
}
