import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { attachmentMeasures, attachmentsHeight } from '../../../media/attachmentLayout.ts';
import { questionTextOf } from '../../entry-views/pieces/questionFacts.ts';
import { rowMeasures } from '../../entry-views/shell/rowMeasures.ts';
import { closingLinkBotIdOf } from '../../links/closingBotLink.ts';
import { entryLinkItemsOf } from '../../links/entryLinkItems.ts';
import { LINK_CARD_GAP_PX, LINK_CARD_PX, type LinkItems, linkItemsHeight } from '../../links/linkItems.ts';
import { proseMeasures } from '../../markdown/proseMeasures.ts';
import { parseMarkdownTable } from '../../markdown/tables/parseMarkdownTable.ts';
import { attachedTo, attachmentsOf } from '../../rows/entryAttachments.ts';
import { entryTextOf, hasReactions, isSentAs, roleClassOf } from '../../rows/entryTraits.ts';
import { estimateMarkdownHeight } from '../../rows/estimates/markdown.ts';
import { tableCardHeight } from '../../rows/estimates/tableCard.ts';
import { widgetCardHeight } from '../../rows/estimates/widget.ts';
import { isStandaloneEmoji } from '../../rows/standaloneEmoji.ts';
import type { ContentRun } from '../../rows/textRuns.ts';
import type { ProseMeasurer } from './proseMeasurer.ts';
import { PAGE_CARD_PX } from './requests/requestCardHeight.ts';

const EMOJI_LINE_PX = 40;
const CARD_PX = 96;
/** A voice call that has ended, and that nobody has opened. */
const CALL_PX = 64;
/** A longer text is estimated by its number of characters: the page measures a row that long soon enough. */
const MOST_MEASURED_CHARACTERS = 30_000;

/** Height of a row whose entries hold nothing but files. */
export const attachmentRowHeight = (entries: readonly TranscriptEntry[]): number =>
  attachmentsHeight(entries.flatMap(attachmentsOf));

/** What is attached to a message, with the space above it. */
function attachedHeight(entry: TranscriptEntry): number {
  const { images, attachments } = attachedTo(entry);
  const heightPx = attachmentsHeight([...images, ...attachments]);
  return heightPx && attachmentMeasures.belowProsePx + heightPx;
}

/** A message's text, and below it what is attached. Without words there is only that. */
export function withAttached(entry: TranscriptEntry, text: string, textPx: number): number {
  const attachedPx = attachedHeight(entry);
  if (attachedPx === 0) return textPx;
  return /\S/.test(text) ? textPx + attachedPx : attachedPx - attachmentMeasures.belowProsePx;
}

const forText = (text: string, prose: ProseMeasurer | null) =>
  text.length <= MOST_MEASURED_CHARACTERS ? prose : null;

export const proseHeight = (text: string, prose: ProseMeasurer | null): number =>
  isStandaloneEmoji(text) ? EMOJI_LINE_PX : estimateMarkdownHeight(text, forText(text, prose)?.markdown);

const linkMessageHeight = (items: LinkItems, prose: ProseMeasurer | null) =>
  (items.leadIn ? proseHeight(items.leadIn, prose) + LINK_CARD_GAP_PX : 0) + linkItemsHeight(items);

/** Null for an entry that is no plain message. */
export function messageHeight(entry: TranscriptEntry, prose: ProseMeasurer | null): number | null {
  const text = entryTextOf(entry);
  if (text === null) return null;
  const isBubble = roleClassOf(entry) === 'user' && !isStandaloneEmoji(text);
  const linkItems = entryLinkItemsOf(entry);
  const textPx = linkItems
    ? linkMessageHeight(linkItems, prose)
    : isBubble
      ? estimateMarkdownHeight(text, forText(text, prose)?.bubbleMarkdown) + rowMeasures.bubbleBlockPaddingPx
      : proseHeight(text, prose);
  const botCardPx = closingLinkBotIdOf(entry) ? LINK_CARD_GAP_PX + LINK_CARD_PX : 0;
  return withAttached(entry, text, textPx + botCardPx);
}

/** The card of a question, or its text once the answer stands below it. Null for other entries. */
export function questionHeight(
  entry: TranscriptEntry,
  prose: ProseMeasurer | null,
  canAnswer: boolean,
): number | null {
  if (entry.kind !== 'send-message' || !isSentAs(entry, 'widget')) return null;
  return widgetCardHeight(entry, canAnswer) ?? proseHeight(questionTextOf(entry), prose);
}

export function runHeight(run: ContentRun, prose: ProseMeasurer | null): number {
  if (run.kind === 'page') return PAGE_CARD_PX;
  const measuring = run.kind === 'table' && forText(run.text, prose);
  return measuring ? tableCardHeight(parseMarkdownTable(run.text), measuring) : proseHeight(run.text, prose);
}

/** For what no other estimator knows. */
export function baseEntryHeight(entry: TranscriptEntry): number {
  if (entry.kind === 'user-attachment' || isSentAs(entry, 'attachment')) return attachmentRowHeight([entry]);
  if (entry.kind === 'send-message' || entry.kind === 'mcp-app') return CARD_PX;
  if (entry.kind === 'voice-call') return CALL_PX;
  return entry.kind === 'message' ? proseMeasures.linePx : rowMeasures.systemLinePx;
}

export const reactionsHeight = (entry: TranscriptEntry): number =>
  hasReactions(entry) ? rowMeasures.reactionsPx : 0;

/** A line for each kind of change. */
export const routineLinesHeight = ({ length }: readonly unknown[]): number =>
  length * rowMeasures.systemLinePx + Math.max(0, length - 1) * 2 * rowMeasures.basePx;
