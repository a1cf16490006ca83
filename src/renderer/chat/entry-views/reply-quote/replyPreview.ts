import type { SendMessagePayload, TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { attemptSync } from '../../../../foundation/attemptSync.ts';
import { fileKindOf } from '../../../../foundation/model/files/fileKinds.ts';
import { plainFileName } from '../../../../foundation/model/files/plainFileName.ts';
import { textStart } from '../../../../foundation/plain-text/textStart.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';

/** What a quote or a reference shows of an entry. */
export type ReplyPreview =
  | { kind: 'user-text' | 'assistant-text'; text: string }
  | { kind: 'image'; url: string }
  | { kind: 'file'; url: string; name: string | undefined }
  | { kind: 'link'; url: string }
  | { kind: 'missing' };

export function replyPreviewOf(entry: TranscriptEntry | null | undefined): ReplyPreview {
  switch (entry?.kind) {
    case 'message':
      return {
        kind: entry.role === 'user' && !entry.fromAgent ? 'user-text' : 'assistant-text',
        text: entry.content,
      };
    case 'send-message':
      return payloadPreviewOf(entry.message);
    case 'user-attachment':
      return fileKindOf(entry.file_name || entry.file_path) === 'image'
        ? { kind: 'image', url: entry.file_path }
        : { kind: 'file', url: entry.file_path, name: entry.file_name && plainFileName(entry.file_name) };
    default:
      return { kind: 'missing' };
  }
}

function payloadPreviewOf({ type, content, url, widget, images }: SendMessagePayload): ReplyPreview {
  if (typeof url === 'string') {
    if (type !== 'attachment') return { kind: 'link', url };
    return fileKindOf(fileNameOfUrl(url)) === 'image'
      ? { kind: 'image', url }
      : { kind: 'file', url, name: undefined };
  }
  const text = type === 'widget' && isUnknownRecord(widget) ? widget.prompt : content;
  const image: unknown = Array.isArray(images) ? images[0] : undefined;
  if (!text && isUnknownRecord(image) && typeof image.url === 'string')
    return { kind: 'image', url: image.url };
  return typeof text === 'string' ? { kind: 'assistant-text', text } : { kind: 'missing' };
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

export function fileNameOfUrl(url: string): string {
  const isAddress = /^[a-z][a-z\d+.-]+:/i.test(url);
  const path = isAddress ? (url.split(/[?#]/, 1)[0] ?? '') : url;
  const name = path.split(/[\\/]/).findLast(Boolean) ?? path;
  const decoded = attemptSync(() => (isAddress ? decodeURIComponent(name) : name));
  return plainFileName(decoded.ok ? decoded.value : name);
}

export const cutWithEllipsis = (text: string, limit: number): string =>
  text.length > limit ? `${textStart(text, limit)}…` : text;
