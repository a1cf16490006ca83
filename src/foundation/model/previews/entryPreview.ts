import { unreachable } from '../../errors/unreachable.ts';
import type { Texts } from '../../messages/texts.ts';
import { findCodeFences, replaceRanges } from '../../plain-text/codeRanges.ts';
import { type AttachmentKind, attachmentsSummary, type KindCount } from './attachmentTexts.ts';
import { text } from './messages.ts';

/** The newest entry of a conversation, for its row in the sidebar. */
export type LastEntry =
  | { kind: 'text'; text: string; sessionPreview?: string }
  | { kind: 'attachment'; count: number; kinds?: readonly KindCount[] }
  | { kind: 'link'; url: string };

/** What the last entry was. The code that shows it words the line. */
export type EntryPreview =
  | { kind: 'message_text'; text: string; copy?: Record<string, unknown> }
  | { kind: 'sent_agent_message'; recipient: string; text: string }
  | { kind: 'received_agent_message'; sender: string; text: string }
  | { kind: 'sent_attachments'; count: number; kinds: { kind: AttachmentKind; count: number }[] }
  | { kind: 'sent_link'; url: string }
  | { kind: 'widget_prompt'; prompt: string }
  | { kind: 'widget_answered'; prompt: string; answer: string; answerAction?: string }
  | { kind: 'widget_options'; prompt: string; options: string[]; optionActions?: string[] };

/** One line, empty when nothing has been said. `source` is what the server knows of a text entry. */
export function lastEntryPreviewText(
  entry: LastEntry | null,
  source: EntryPreview | undefined,
  texts: Texts,
): string {
  switch (entry?.kind) {
    case undefined:
      return '';
    case 'text':
      return plainLine(source ? entryPreviewText(source, texts) : entry.sessionPreview || entry.text, texts);
    case 'attachment':
      return attachmentsSummary(entry.count, entry.kinds ?? [], texts);
    case 'link':
      return linkText(entry.url);
    default:
      return unreachable(entry);
  }
}

export function entryPreviewText(preview: EntryPreview, texts: Texts): string {
  switch (preview.kind) {
    case 'message_text':
      return preview.text;
    case 'sent_agent_message':
      return texts.say(text.toAgent, { name: preview.recipient, text: preview.text });
    case 'received_agent_message':
      return texts.say(text.fromAgent, { name: preview.sender, text: preview.text });
    case 'sent_attachments':
      return attachmentsSummary(preview.count, preview.kinds, texts);
    case 'sent_link':
      return linkText(preview.url);
    case 'widget_prompt':
    case 'widget_options':
      return preview.prompt;
    case 'widget_answered':
      return texts.say(text.answered, { prompt: preview.prompt, answer: preview.answer });
    default:
      return unreachable(preview);
  }
}

const linkText = (url: string) => url.replace(/^https?:\/\/(www\.)?/, '') || url;

/** No preview shows more, and a long answer must cost no more than a short one. */
const READ_LENGTH = 400;

/** Read before links, since an image may be inside one. */
const image = /!\[([^[\]]*)\]\([^)]*\)?/g;
const link = /!?\[(?!\^)([^\]]*)\](?:\([^)]*\)?|\[[^\]]*\]?)/g;
const markup = /^ *(?:#{1,6}|[-*+>]|\d+[.)]) +|\*\*|~~|`+|\[\^[^\]]*\]/gm;

/** The words of a markdown text. A fenced block is left out, unless there is nothing else. */
function plainLine(markdown: string, texts: Texts): string {
  const start = markdown.slice(0, READ_LENGTH).toWellFormed();
  const fences = findCodeFences(start);
  const words = replaceRanges(start, fences, () => ' ')
    .replaceAll(image, '$1')
    .replaceAll(link, '$1')
    .replaceAll(markup, '');
  return words.replaceAll(/\s+/g, ' ').trim() || (fences.length > 0 ? texts.say(text.code) : '');
}
