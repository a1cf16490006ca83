import type { LinkImageMode, LinkMetadata } from '../../contracts/host/linkMetadata.ts';
import type { Clock } from '../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { isMissingPathError } from '../../foundation/errors/errorCause.ts';
import { CACHE_VERSION, type CacheEntry, readCacheFile, writeCacheFile } from './cacheFile.ts';
import { type ImageWork, makeCardImage, normalizedScale } from './cardImage.ts';

export interface PreviewCache {
  /** Renews a card image that was made for another display. */
  read(path: string, mode: LinkImageMode): Promise<CacheEntry | null>;
  settle(path: string, metadata: LinkMetadata | null): Promise<CacheEntry>;
}

const MOST_FAILED_DECODES = 2;

export function resultOf({ metadata, cardImage }: CacheEntry, mode: LinkImageMode): LinkMetadata | null {
  const copy = mode === 'card' && cardImage?.dataUrl;
  return metadata && copy ? { ...metadata, imageDataUrl: copy } : metadata;
}

export function createPreviewCache(clock: Clock, imageWork: ImageWork | undefined): PreviewCache {
  const failedDecodes = new Map<string, number>();
  const currentScale = () => normalizedScale(imageWork?.largestScaleFactor() ?? 1);
  const hasFittingCardImage = (entry: CacheEntry) => entry.cardImage?.scale === currentScale();

  /** Gives the same entry when there is no card image to make, or none can be made now. */
  const withCardImage = async (path: string, entry: CacheEntry): Promise<CacheEntry> => {
    const source = entry.metadata?.imageDataUrl;
    const key = `${path}\n${currentScale()}`;
    const failures = failedDecodes.get(key) ?? 0;
    if (!source || !imageWork || hasFittingCardImage(entry) || failures >= MOST_FAILED_DECODES) return entry;
    const cardImage = await makeCardImage(source, imageWork);
    if (cardImage === 'decode-failed') failedDecodes.set(key, failures + 1);
    return typeof cardImage === 'string' ? entry : { ...entry, cardImage };
  };

  /** If the disk takes nothing, the next start has to read the link again, but the preview still shows. */
  const keep = async (path: string, entry: CacheEntry): Promise<CacheEntry> => {
    await writeCacheFile(path, entry).catch((error: unknown) =>
      reportDesktopEdgeFailure('link-preview', 'write', error),
    );
    return entry;
  };

  return {
    async read(path, mode) {
      const isHeadEnough = (head: CacheEntry) =>
        mode === 'card' && hasFittingCardImage(head) && head.cardImage?.dataUrl !== null;
      const entry = await readCacheFile(path, isHeadEnough).catch((error: unknown) => {
        if (!isMissingPathError(error)) reportDesktopEdgeFailure('link-preview', 'read', error);
        return null;
      });
      if (!entry) return null;
      const renewed = await withCardImage(path, entry);
      return renewed === entry ? entry : keep(path, renewed);
    },
    async settle(path, metadata) {
      const entry = await withCardImage(path, {
        cacheVersion: CACHE_VERSION,
        settledAt: clock.now(),
        metadata,
      });
      return keep(path, entry);
    },
  };
}
