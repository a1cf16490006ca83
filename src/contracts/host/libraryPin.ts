import { parseCanvasId } from '../../foundation/model/bots/canvasId.ts';
import { isTextUpTo } from '../../foundation/validate/bounded.ts';
import { isOneOf, isUnknownRecord } from '../../foundation/validate/records.ts';

export type PinnedPage =
  | { kind: 'canvas'; storeId: string; canvasId: string }
  | { kind: 'document'; storeId: string; documentId: string };

export type PinnedMedia =
  | { kind: 'image' | 'video' | 'file'; source: string; name: string; timestampMs: number | null }
  | { kind: 'link'; url: string; timestampMs: number | null };

export type LibraryPin =
  | { kind: 'page'; page: PinnedPage }
  | { kind: 'media'; media: PinnedMedia }
  | { kind: 'external-doc' | 'app'; key: string };

/** The code under which a pin is refused because its Bot is no longer there. */
export const PINNED_BOT_GONE = 'library-pin/bot-gone';

/** Gives a new record that holds only what belongs to the pin's kind. */
export function parseLibraryPin(value: unknown): LibraryPin | null {
  const pin = isUnknownRecord(value) ? readPin(value) : null;
  return pin && isKey(libraryPinKey(pin)) ? pin : null;
}

/** Two pins with the same key pin the same thing. */
export function libraryPinKey(pin: LibraryPin): string {
  switch (pin.kind) {
    case 'page':
      return pageKeyOf(pin.page);
    case 'media':
      return pin.media.kind === 'link'
        ? `media:link:${pin.media.url}`
        : `media:${pin.media.kind}:${pin.media.source}`;
    default:
      return pin.key;
  }
}

export const pageKeyOf = (page: PinnedPage): string =>
  `page:${page.kind}:${page.storeId}:${page.kind === 'canvas' ? page.canvasId : page.documentId}`;

function readPin({ kind, page, media, key }: Record<string, unknown>): LibraryPin | null {
  if (kind === 'page' && isUnknownRecord(page)) {
    const read = readPage(page);
    return read && { kind, page: read };
  }
  if (kind === 'media' && isUnknownRecord(media)) {
    const read = readMedia(media);
    return read && { kind, media: read };
  }
  return isOneOf(['external-doc', 'app'], kind) && isKey(key) ? { kind, key } : null;
}

function readPage({ kind, storeId, canvasId, documentId }: Record<string, unknown>): PinnedPage | null {
  if (!isKey(storeId)) return null;
  if (kind === 'document' && isKey(documentId)) return { kind, storeId, documentId };
  if (kind !== 'canvas' || typeof canvasId !== 'string') return null;
  const id = parseCanvasId(canvasId);
  return id.ok ? { kind, storeId, canvasId: id.value } : null;
}

function readMedia({ kind, url, source, name, ...media }: Record<string, unknown>): PinnedMedia | null {
  const timestampMs = Number.isFinite(media.timestampMs) ? (media.timestampMs as number) : null;
  if (kind === 'link') return isKey(url) ? { kind, url, timestampMs } : null;
  const isFile = isOneOf(['image', 'video', 'file'], kind) && isKey(source) && isTextUpTo(name, TEXT_MAX);
  return isFile ? { kind, source, name, timestampMs } : null;
}

const TEXT_MAX = 2048;
const isKey = (value: unknown): value is string => isTextUpTo(value, TEXT_MAX) && value !== '';
