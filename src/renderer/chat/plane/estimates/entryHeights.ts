import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import {
  offeredAnswersOf,
  questionMeasures,
  questionTextOf,
} from '../../entry-views/pieces/questionFacts.ts';
import { rowMeasures } from '../../entry-views/shell/rowMeasures.ts';
import { proseMeasures } from '../../markdown/proseMeasures.ts';
import { parseMarkdownTable } from '../../markdown/tables/parseMarkdownTable.ts';
import { isStandaloneEmoji } from '../../rows/adjacency.ts';
import { entryTextOf, isSentAs, payloadListOf, roleClassOf } from '../../rows/entryTraits.ts';
import { COLUMN_PITCH_PX, columnsOf, FULL_COLUMNS } from '../../rows/estimates/columns.ts';
import { estimateMarkdownHeight } from '../../rows/estimates/markdown.ts';
import { tableCardHeight } from '../../rows/estimates/tableCard.ts';
import type { ContentRun } from '../../rows/textRuns.ts';
import { entryImagesOf } from './entryImages.ts';
import type { ProseMeasurer } from './proseMeasurer.ts';

const EMOJI_LINE_PX = 40;
const ATTACHMENT_LINE_PX = 40;
const CARD_PX = 96;
/** Beyond it a text is counted by its characters: a row that long is measured by the page soon enough. */
const MOST_MEASURED_CHARACTERS = 30_000;

// LATER(attachments): pictures take the height that their facts give.
export const attachmentsHeight = (count: number): number => ATTACHMENT_LINE_PX * Math.ceil(count / 2);

const forText = (text: string, prose: ProseMeasurer | null) =>
  text.length <= MOST_MEASURED_CHARACTERS ? prose : null;

export const proseHeight = (text: string, prose: ProseMeasurer | null): number =>
  isStandaloneEmoji(text) ? EMOJI_LINE_PX : estimateMarkdownHeight(text, forText(text, prose)?.markdown);

/** Null for an entry that is no plain message. */
export function messageHeight(entry: TranscriptEntry, prose: ProseMeasurer | null): number | null {
  const text = entryTextOf(entry);
  if (text === null) return null;
  const isBubble = roleClassOf(entry) === 'user' && !isStandaloneEmoji(text);
  const textPx = isBubble
    ? estimateMarkdownHeight(text, forText(text, prose)?.bubbleMarkdown) + rowMeasures.bubbleBlockPaddingPx
    : proseHeight(text, prose);
  return (
    textPx +
    attachmentsHeight(entryImagesOf(entry).length) +
    attachmentsHeight(payloadListOf(entry, 'attachments').length)
  );
}

/** The text of a question, and while it is open its answers, as buttons that wrap. Null for other entries. */
export function questionHeight(entry: TranscriptEntry, prose: ProseMeasurer | null): number | null {
  if (entry.kind !== 'send-message' || !isSentAs(entry, 'widget')) return null;
  const rowWidthPx = prose?.rowWidthPx ?? FULL_COLUMNS * COLUMN_PITCH_PX;
  const { buttonPx, buttonInlinePaddingPx, buttonGapPx, aboveButtonsPx } = questionMeasures;
  let [lines, freePx] = [0, 0];
  for (const { label } of offeredAnswersOf(entry)) {
    const widthPx = columnsOf(label) * COLUMN_PITCH_PX + buttonInlinePaddingPx;
    if (widthPx > freePx) [lines, freePx] = [lines + 1, rowWidthPx];
    freePx -= widthPx + buttonGapPx;
  }
  const buttonsPx = lines > 0 ? aboveButtonsPx + lines * buttonPx + (lines - 1) * buttonGapPx : 0;
  return proseHeight(questionTextOf(entry), prose) + buttonsPx;
}

export function runHeight(run: ContentRun, prose: ProseMeasurer | null): number {
  if (run.kind === 'media') return attachmentsHeight(run.images.length);
  const measuring = run.kind === 'table' && forText(run.text, prose);
  return measuring ? tableCardHeight(parseMarkdownTable(run.text), measuring) : proseHeight(run.text, prose);
}

/** For what no other estimator knows. */
export function baseEntryHeight(entry: TranscriptEntry): number {
  if (entry.kind === 'user-attachment') return attachmentsHeight(1);
  if (entry.kind === 'send-message' || entry.kind === 'mcp-app') return CARD_PX;
  return entry.kind === 'message' ? proseMeasures.linePx : rowMeasures.systemLinePx;
}

export const reactionsHeight = (entry: TranscriptEntry): number =>
  'reactions' in entry && Array.isArray(entry.reactions) && entry.reactions.length > 0
    ? rowMeasures.reactionsPx
    : 0;

/** A line for each kind of change. */
export const routineLinesHeight = ({ length }: readonly unknown[]): number =>
  length * rowMeasures.systemLinePx + Math.max(0, length - 1) * 2 * rowMeasures.basePx;
