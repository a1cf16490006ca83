import type { SendMessageEntry, TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { fileKindOf } from '../../../../foundation/model/files/fileKinds.ts';
import { plainFileName } from '../../../../foundation/model/files/plainFileName.ts';
import { markdownToPlainText } from '../../../../foundation/plain-text/plainText.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { slackDraftMarkdownOf } from '../../../client/entries/slackMarkup.ts';
import { attachmentsOf } from '../../rows/entryAttachments.ts';
import { payloadSummaryText } from '../pieces/payloadSummary.ts';

/** What a quote or a reference shows of an entry. */
export type ReplyPreview =
  | { kind: 'user-text' | 'assistant-text'; text: string }
  | { kind: 'image'; url: string }
  | { kind: 'file'; url: string; name: string | undefined }
  | { kind: 'link'; url: string }
  /** Its title, if it has one. */
  | { kind: 'card'; type: string; title: string | undefined }
  | { kind: 'missing' };

export function replyPreviewOf(entry: TranscriptEntry | null | undefined): ReplyPreview {
  switch (entry?.kind) {
    case 'message':
      return {
        kind: entry.role === 'user' && !entry.fromAgent ? 'user-text' : 'assistant-text',
        text: entry.content,
      };
    case 'send-message':
      return sentPreviewOf(entry);
    case 'user-attachment':
      return fileKindOf(entry.file_name || entry.file_path) === 'image'
        ? { kind: 'image', url: entry.file_path }
        : { kind: 'file', url: entry.file_path, name: entry.file_name && plainFileName(entry.file_name) };
    default:
      return { kind: 'missing' };
  }
}

function sentPreviewOf(entry: SendMessageEntry): ReplyPreview {
  const { type, content, url, widget, images } = entry.message;
  const [file] = attachmentsOf(entry);
  if (file)
    return file.kind === 'image'
      ? { kind: 'image', url: file.source }
      : { kind: 'file', url: file.source, name: file.name };
  if (typeof url === 'string') return { kind: 'link', url };
  const text = type === 'widget' && isUnknownRecord(widget) ? widget.prompt : content;
  const image: unknown = Array.isArray(images) ? images[0] : undefined;
  if (!text && isUnknownRecord(image) && typeof image.url === 'string')
    return { kind: 'image', url: image.url };
  if (typeof text === 'string') return { kind: 'assistant-text', text };
  const slackMessage = slackDraftMarkdownOf(entry);
  const summary =
    slackMessage === null
      ? payloadSummaryText(entry.message)
      : markdownToPlainText(slackMessage, 400, 'lines').text;
  return { kind: 'card', type, title: summary?.split('\n', 1)[0] };
}

/** The stored quote goes first: it may be the very passage that the reply is about. */
export function quotedPreviewOf(
  entry: TranscriptEntry | null | undefined,
  quote: string | undefined,
): ReplyPreview {
  const preview = replyPreviewOf(entry);
  if (typeof quote !== 'string' || quote.trim() === '' || preview.kind === 'image' || preview.kind === 'file')
    return preview;
  if (/^https?:\/\/\S+$/.test(quote)) return { kind: 'link', url: quote };
  return { kind: preview.kind === 'user-text' ? 'user-text' : 'assistant-text', text: quote };
}
