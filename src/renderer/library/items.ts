import type { LibraryDoc, LibraryPage } from '../../contracts/host/library.ts';
import { type LibraryPin, libraryPinKey, pageKeyOf } from '../../contracts/host/libraryPin.ts';
import { externalDocLinkOf } from '../../foundation/model/links/externalDocLinks.ts';
import type { PageReference } from '../../contracts/host/pages.ts';
import { samePageKey } from '../client/library/pageLookups.ts';
import type { LibraryApp } from './sites/libraryApps.ts';
import type { LibraryStoreFile } from './storeFiles.ts';
import { type LibraryMediaItem, type LibraryVisual, pageRefOf } from './media/collectMedia.ts';

/** An entry of any of the library's lists. */
export type LibraryItem = { key: string; timestampMs: number | null } & (
  | { kind: 'page'; page: LibraryPage }
  | { kind: 'app'; app: LibraryApp }
  | { kind: 'external-doc'; doc: LibraryDoc }
  | { kind: 'media'; item: LibraryMediaItem }
  | { kind: 'visual'; visual: LibraryVisual }
  | { kind: 'store-file'; file: LibraryStoreFile }
);

export interface LibrarySources {
  pages: readonly LibraryPage[];
  media: readonly LibraryMediaItem[];
  docs?: readonly LibraryDoc[];
  apps?: readonly LibraryApp[];
  visuals?: readonly LibraryVisual[];
  storeFiles?: readonly LibraryStoreFile[];
}

const mediaPinOf = ({ timestampMs, ...item }: LibraryMediaItem): LibraryPin => ({
  kind: 'media',
  media:
    item.kind === 'link'
      ? { kind: 'link', url: item.url, timestampMs }
      : { kind: item.kind, source: item.source, name: item.name, timestampMs },
});

/** Null for what can't be pinned. */
export function pinOf(item: LibraryItem): LibraryPin | null {
  switch (item.kind) {
    case 'page': {
      const { page } = item;
      const { storeId } = page;
      // A teammate's page may be withdrawn at any time.
      if (page.kind === 'canvas' && page.sharedByTeammate !== undefined) return null;
      return {
        kind: 'page',
        page:
          page.kind === 'canvas'
            ? { kind: 'canvas', storeId, canvasId: page.canvasId }
            : { kind: 'document', storeId, documentId: page.documentId },
      };
    }
    case 'media':
      return mediaPinOf(item.item);
    case 'external-doc':
    case 'app':
      return { kind: item.kind, key: item.key };
    default:
      return null;
  }
}

export const pageItem = (page: LibraryPage): LibraryItem => ({
  kind: 'page',
  key: pageKeyOf(page),
  timestampMs: page.updatedAtMs ?? page.createdAtMs,
  page,
});
const mediaItem = (item: LibraryMediaItem): LibraryItem => ({
  kind: 'media',
  key: libraryPinKey(mediaPinOf(item)),
  timestampMs: item.timestampMs,
  item,
});

const newestFirst = (a: LibraryItem, b: LibraryItem): number =>
  (b.timestampMs ?? -Infinity) - (a.timestampMs ?? -Infinity) || 0;

/** One list, newest first. */
export const mergeLibraryItems = (sources: LibrarySources): LibraryItem[] =>
  [
    ...sources.pages.map(pageItem),
    ...(sources.apps ?? []).map(
      (app): LibraryItem => ({ kind: 'app', key: app.key, timestampMs: app.timestampMs, app }),
    ),
    ...(sources.docs ?? []).map(
      (doc): LibraryItem => ({ kind: 'external-doc', key: doc.key, timestampMs: doc.lastTouchedAtMs, doc }),
    ),
    ...sources.media.map(mediaItem),
    ...(sources.visuals ?? []).map(
      (visual): LibraryItem => ({
        kind: 'visual',
        key: visual.key,
        timestampMs: visual.timestampMs,
        visual,
      }),
    ),
    ...(sources.storeFiles ?? []).map(
      (file): LibraryItem => ({ kind: 'store-file', key: file.key, timestampMs: file.updatedAtMs, file }),
    ),
  ].sort(newestFirst);

/** Leaves out links and pictures that only repeat a listed page or document, and those of deleted pages. */
export function withoutRepeats(
  media: readonly LibraryMediaItem[],
  shown: { pages: readonly (LibraryPage | PageReference)[]; docs: readonly LibraryDoc[] },
): readonly LibraryMediaItem[] {
  const pages = new Set(shown.pages.map(samePageKey));
  const docs = new Set(shown.docs.map(({ provider, externalId }) => `${provider} ${externalId}`));
  const isShown = (canvasId: string) =>
    pages.has(samePageKey({ kind: 'active-user-store-canvas', canvasId }));
  return media.filter((item) => {
    if (item.kind !== 'link') return !item.pageCanvasIds?.every(isShown);
    const page = pageRefOf(item);
    if (page) return !pages.has(samePageKey(page));
    const doc = docs.size > 0 ? externalDocLinkOf(item.url) : null;
    return !doc || !docs.has(`${doc.provider} ${doc.id}`);
  });
}

/** A pinned item is listed even when the conversation that it came from isn't loaded back to that point. */
export function pinnedItemsOf(pins: readonly LibraryPin[], items: readonly LibraryItem[]): LibraryItem[] {
  const byKey = new Map(items.map((item) => [item.key, item]));
  return pins
    .flatMap((pin): LibraryItem[] => {
      const key = libraryPinKey(pin);
      const known = byKey.get(key);
      if (known) return [known];
      return pin.kind === 'media' ? [mediaItem({ id: key, ...pin.media })] : [];
    })
    .reverse();
}
