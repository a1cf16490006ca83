import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { markdownToPlainText } from '../../../foundation/plain-text/plainText.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { draftModeOf } from '../../client/entries/draftEntry.ts';
import { widgetOf, widgetQuestionState } from '../../client/entries/widgetState.ts';
import { promptTextOf } from '../../client/rich-text/promptDocument.ts';
import { parseRichTextDoc } from '../../client/rich-text/richTextDoc.ts';
import { addressLabel } from '../chips/addressLabel.ts';
import { isAgentComm } from '../rows/agentComms.ts';
import { entryTextOf } from '../rows/entryTraits.ts';

export const shownTextOf = (markdown: string): string =>
  markdownToPlainText(markdown, Infinity, 'as-shown', { addressLabel, dropsFormulas: true }).text;

/** What an entry's rows say, as far as it is searched. */
export function entryFindText(entry: TranscriptEntry): string {
  switch (entry.kind) {
    case 'message':
      if (isAgentComm(entry)) return '';
      return (entry.richText && promptTextOf(parseRichTextDoc(entry.richText))) || shownTextOf(entry.content);
    case 'send-message':
      return sentTextOf(entry);
    case 'notice':
      return entry.text;
    default:
      return '';
  }
}

function sentTextOf(entry: SendMessageEntry): string {
  const { type, draft } = entry.message;
  const { subject, body } = isUnknownRecord(draft) ? draft : {};
  // What became of it is all that is left to see.
  const isSettled = draftModeOf(entry) === 'settled';
  switch (type) {
    case 'text':
      return shownTextOf(entryTextOf(entry) ?? '');
    case 'widget':
      return widgetTextOf(entry);
    case 'email-draft':
      return isSettled ? '' : joinLines([subject, body]);
    case 'slack-draft':
    case 'meeting-chat-draft':
    case 'imessage-draft':
      return isSettled ? '' : joinLines([body]);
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
