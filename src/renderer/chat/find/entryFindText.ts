import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { markdownToPlainText } from '../../../foundation/plain-text/plainText.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { draftModeOf } from '../../client/entries/draftEntry.ts';
import { slackDraftMarkdownOf } from '../../client/entries/slackMarkup.ts';
import { widgetOf, widgetQuestionState } from '../../client/entries/widgetState.ts';
import { type InlineReader, promptTextOf } from '../../client/rich-text/promptDocument.ts';
import { textFormOf } from '../../client/rich-text/referenceNodes.ts';
import { parseRichTextDoc } from '../../client/rich-text/richTextDoc.ts';
import { addressLabel } from '../chips/addressLabel.ts';
import { quoteLabel } from '../chips/quoteLabel.ts';
import { shortenLabel } from '../chips/shortenLabel.ts';
import { cardStackOf } from '../cards/message/cardStack.ts';
import { orderOf } from '../cards/order-outcomes/receipts.ts';
import { entryLinkItemsOf } from '../links/entryLinkItems.ts';
import { isAgentComm } from '../rows/agentComms.ts';
import { entryTextOf } from '../rows/entryTraits.ts';

export const shownTextOf = (markdown: string): string =>
  markdownToPlainText(markdown, Infinity, 'as-shown', { addressLabel, dropsFormulas: true }).text;

/** A row shows less of a prompt than its Bot reads. */
const readAsShown: InlineReader = (node) => {
  const { type, text, attrs: { label = '', note = '', quote = '' } = {} } = node;
  if (text !== undefined) return text;
  if (type === 'canvasSelection') return `${note} ${label}`;
  if (type === 'quoteReference') return quoteLabel(quote);
  return type === 'reviewItemReference' ? shortenLabel(label) : textFormOf(node);
};

/** Whether the entry's row is searched. In any other, only text fields can be marked. */
export function isProseSearched(entry: TranscriptEntry): boolean {
  switch (entry.kind) {
    case 'message':
      return !isAgentComm(entry);
    case 'send-message':
      return ['text', 'widget'].includes(entry.message.type) && !entry.boxRequestId && !orderOf(entry);
    default:
      return entry.kind === 'notice';
  }
}

/** What an entry's row says, as far as it is searched. */
export function entryFindText(entry: TranscriptEntry): string {
  if (!isProseSearched(entry)) return draftTextOf(entry);
  // The cards of links and results show the rest of the text in other words.
  const besideCards = entryLinkItemsOf(entry)?.leadIn ?? cardStackOf(entry)?.lead;
  if (besideCards !== undefined) return shownTextOf(besideCards);
  switch (entry.kind) {
    case 'message':
      return (
        (entry.richText && promptTextOf(parseRichTextDoc(entry.richText), readAsShown)) ||
        shownTextOf(entry.content)
      );
    case 'send-message':
      return entry.message.type === 'widget' ? widgetTextOf(entry) : shownTextOf(entryTextOf(entry) ?? '');
    default:
      return entry.kind === 'notice' ? entry.text : '';
  }
}

function draftTextOf(entry: TranscriptEntry): string {
  // A settled draft shows only what became of it.
  if (entry.kind !== 'send-message' || draftModeOf(entry) === 'settled') return '';
  const { type, draft } = entry.message;
  const { subject, body } = isUnknownRecord(draft) ? draft : {};
  switch (type) {
    case 'email-draft':
      return joinLines([subject, body]);
    case 'slack-draft':
      return shownTextOf(slackDraftMarkdownOf(entry) ?? '');
    case 'meeting-chat-draft':
    case 'imessage-draft':
      return joinLines([body]);
    default:
      return '';
  }
}

/** An answered question no longer shows the other options. */
function widgetTextOf(entry: SendMessageEntry): string {
  const widget = widgetOf(entry);
  if (!widget) return '';
  const { kind } = widgetQuestionState(entry);
  if (kind === 'question') return shownTextOf(widget.prompt);
  const options =
    kind === 'resolved' ? [] : widget.options.flatMap(({ label, description }) => [label, description]);
  return joinLines([shownTextOf(widget.prompt), widget.helpText && shownTextOf(widget.helpText), ...options]);
}

const joinLines = (lines: readonly unknown[]) => lines.filter((line) => typeof line === 'string').join('\n');
