import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';

export interface ImageFact {
  source: string;
  width?: number;
  height?: number;
}

const sizeOf = (value: unknown) => (typeof value === 'number' && value > 0 ? value : undefined);

function factOf(image: unknown): ImageFact[] {
  if (!isUnknownRecord(image) || typeof image.url !== 'string') return [];
  return [{ source: image.url, width: sizeOf(image.width), height: sizeOf(image.height) }];
}

const factsIn = (images: unknown) => (Array.isArray(images) ? images.flatMap(factOf) : []);

export function entryImagesOf(entry: TranscriptEntry): ImageFact[] {
  if (entry.kind === 'user-attachment') return factOf({ ...entry, url: entry.file_path });
  if (entry.kind === 'message') return 'images' in entry ? factsIn(entry.images) : [];
  if (entry.kind !== 'send-message') return [];
  if (entry.message.type === 'attachment') return factOf(entry.message);
  return entry.message.type === 'text' ? factsIn(entry.message.images) : [];
}
