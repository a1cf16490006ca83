import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import { kindOfNamedFile } from '../../../foundation/model/files/fileKinds.ts';
import { plainFileName } from '../../../foundation/model/files/plainFileName.ts';
import { isOneOf, isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { Attachment } from '../../media/attachment.ts';
import { payloadListOf } from './entryTraits.ts';

const textOf = (value: unknown) => (typeof value === 'string' && value.trim() !== '' ? value : undefined);
const amountOf = (value: unknown) =>
  typeof value === 'number' && value > 0 && value < Infinity ? value : undefined;

export function fileNameOfUrl(url: string): string {
  const isAddress = /^[a-z][a-z\d+.-]+:/i.test(url);
  const path = isAddress ? (url.split(/[?#]/, 1)[0] ?? '') : url;
  const name = path.split(/[\\/]/).findLast(Boolean) ?? path;
  const decoded = attemptSync(() => (isAddress ? decodeURIComponent(name) : name));
  return plainFileName(decoded.ok ? decoded.value : name);
}

/** Payloads come unchecked. */
function readAttachment(item: unknown, entryId?: string): Attachment[] {
  if (!isUnknownRecord(item) || typeof item.url !== 'string') return [];
  const ownName = item.url.startsWith('data:') ? '' : fileNameOfUrl(item.url);
  const name = plainFileName(textOf(item.file_name) ?? textOf(item.name) ?? ownName);
  return [
    {
      source: item.url,
      name,
      kind: kindOfNamedFile(name, ownName),
      alt: textOf(item.alt),
      width: amountOf(item.width),
      height: amountOf(item.height),
      byteSize: amountOf(item.byteSize),
      entryId,
    },
  ];
}

/** The entry's own file, if the entry is a file. */
export function attachmentsOf(entry: TranscriptEntry): Attachment[] {
  if (entry.kind === 'user-attachment') return readAttachment({ ...entry, url: entry.file_path }, entry.id);
  return entry.kind === 'send-message' && entry.message.type === 'attachment'
    ? readAttachment(entry.message, entry.id)
    : [];
}

/** All files of an entry. */
export function filesOf(entry: TranscriptEntry): Attachment[] {
  const { images, attachments } = attachedTo(entry);
  return [...attachmentsOf(entry), ...images, ...attachments];
}

/** What a message carries beside its text. */
export function attachedTo(entry: TranscriptEntry): Record<'images' | 'attachments', Attachment[]> {
  const images =
    entry.kind === 'message' && 'images' in entry && Array.isArray(entry.images)
      ? entry.images
      : payloadListOf(entry, 'images');
  const files = images.flatMap((image: unknown) => readAttachment(image));
  // A drawing comes as a picture too, but nothing here shows it as one.
  const isPicture = ({ kind }: Attachment) => isOneOf(['image', 'video', 'unknown'], kind);
  return {
    images: files
      .filter(isPicture)
      .map((image) => ({ ...image, kind: image.kind === 'video' ? 'video' : 'image' })),
    attachments: [
      ...files.filter((file) => !isPicture(file)),
      ...payloadListOf(entry, 'attachments').flatMap((file) => readAttachment(file)),
    ],
  };
}
