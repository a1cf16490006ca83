import type { SendMessagePayload, TranscriptEntry } from '../../card-formats/transcriptEntry.ts';
import { fileKindOf } from '../../foundation/model/files/fileKinds.ts';
import { markdownToPlainText } from '../../foundation/plain-text/plainText.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { isOnTheWeb } from './attachment.ts';

export interface GalleryImage {
  source: string;
  width: number | null;
  height: number | null;
  name?: string;
}

export interface GalleryMedia {
  images: readonly GalleryImage[];
  links: readonly { url: string }[];
}

interface Collector {
  image(source: string, facts: { name?: unknown; width?: unknown; height?: unknown }): void;
  link(address: string): void;
}

const NOTHING: GalleryMedia = { images: [], links: [] };

const CODE = /```[\s\S]*?(?:```|$)|`[^`\n]*`/g;
const IMAGE_OR_ADDRESS = /!\[([^\]\n]{0,500})\]\(([^)\s]{1,2000})[^)\n]{0,500}\)|https?:\/\/[^\s<>)\]]+/gi;

const namesImage = (source: string) => fileKindOf(source.trim().split(/[?#]/, 1)[0] ?? '') === 'image';
/** These addresses hold only within one message or one page. */
const isSkipped = (source: string) => /^\s*(?:data|blob):/i.test(source);
const sizeOf = (value: unknown) => (typeof value === 'number' ? value : null);

/** The pictures and links of a conversation, each once, in their order. */
export function collectGalleryMedia(entries: readonly TranscriptEntry[]): GalleryMedia {
  const images = new Map<string, GalleryImage>();
  const links = new Set<string>();
  const collector: Collector = {
    image(untrimmed, { name, width, height }) {
      const source = untrimmed.trim();
      if (source === '' || isSkipped(source) || images.has(source)) return;
      const named = typeof name === 'string' && name.trim() !== '' && { name: name.trim() };
      images.set(source, { source, width: sizeOf(width), height: sizeOf(height), ...named });
    },
    link(address) {
      const url = URL.parse(address);
      if (url) links.add(url.href);
    },
  };
  for (const entry of entries) {
    if (entry.kind === 'user-attachment' && namesImage(entry.file_path))
      collector.image(entry.file_path, { ...entry, name: entry.file_name });
    else if (entry.kind === 'message') collectMessage(entry, collector);
    else if (entry.kind === 'send-message') collectSendMessageMedia(entry.message, collector);
  }
  if (images.size + links.size === 0) return NOTHING;
  return { images: [...images.values()], links: [...links].map((url) => ({ url })) };
}

/** Cards add nothing. */
function collectSendMessageMedia(message: SendMessagePayload, collector: Collector): void {
  const { type, url, file_name: name, width, height, content, images } = message;
  if (type === 'text') collectMessage({ content, images }, collector);
  if (type !== 'attachment' || typeof url !== 'string') return;
  if (isOnTheWeb(url)) collector.link(url);
  else if (namesImage(url)) collector.image(url, { name, width, height });
}

function collectMessage(
  { content, images }: { content?: unknown; images?: unknown },
  collector: Collector,
): void {
  const prose = typeof content === 'string' ? content.replace(CODE, ' ') : '';
  for (const [address, name, source] of prose.matchAll(IMAGE_OR_ADDRESS)) {
    if (source === undefined) collector.link(address.replace(/[.,;:!?*_'"]{1,8}$/, ''));
    else if (isOnTheWeb(source)) collector.link(source);
    else collector.image(source, { name: name && markdownToPlainText(name, name.length, 'lines').text });
  }
  for (const image of Array.isArray(images) ? images.filter(isUnknownRecord) : [])
    if (typeof image.url === 'string') collector.image(image.url, { ...image, name: image.alt });
}
