import { useMemo, useSyncExternalStore } from 'react';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { StagedSources } from '../../client/send/outboxTranscript.ts';
import { useClient } from '../../client/useClient.tsx';
import type { Size } from '../../platform/app-kit/pan-zoom/zoom.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useMediaAccess } from '../mediaAccess.ts';
import { mediaResolverFor, type ResolvedMedia } from './mediaCaches.ts';
import { probeVideoSize } from './probeSize.ts';
import type { ResolutionCache } from './resolutionCache.ts';

/** Sizes that the host didn't know and the page found out, by address. */
const probedSizes = createCell<ReadonlyMap<string, Size>>(new Map(), { name: 'probed-media-sizes' });

export async function learnVideoSize(src: string): Promise<void> {
  const size = !probedSizes.get().has(src) && (await probeVideoSize(src));
  if (size) probedSizes.update((sizes) => new Map(sizes).set(src, size));
}

function sizeOf(media: ResolvedMedia | undefined): Size | null {
  if (media?.status !== 'ready') return null;
  const { width, height, src } = media;
  return width && height ? { width, height } : (probedSizes.get().get(src) ?? null);
}

/** The sizes of the sources, in the same order. Following them resolves the first few sources. */
function createMediaSizeReader(
  cache: ResolutionCache<ResolvedMedia>,
  stagedSources: Pick<StagedSources, 'stagedSourceFor'>,
  sources: readonly string[],
  prefetchCount: number,
): CellView<readonly (Size | null)[]> {
  const ofStaged = new Map<string, Size | null>();
  const read = () =>
    sources.map((source) => {
      const media = cache.peek(source);
      if (media) return sizeOf(media);
      const size = ofStaged.get(source) ?? sizeOf(cache.peek(stagedSources.stagedSourceFor(source) ?? ''));
      ofStaged.set(source, size);
      return size;
    });
  let sizes = read();
  return {
    get: () => sizes,
    subscribe(notify) {
      const update = () => {
        const next = read();
        if (structuralEquals(sizes, next)) return;
        sizes = next;
        notify();
      };
      const stops = [
        probedSizes.subscribe(update),
        ...sources.map((source) => cache.subscribe(source, update)),
      ];
      update();
      for (const source of sources.slice(0, prefetchCount))
        if (source !== '' && !cache.peek(source)) reportOutcome('media-prefetch', cache.resolveOnce(source));
      return () => stops.forEach((stop) => stop());
    },
  };
}

export function useMediaSizes(
  items: readonly { source: string }[],
  prefetchCount: number,
): readonly (Size | null)[] {
  const { stagedSources } = useClient().transcript;
  const previews = mediaResolverFor(useMediaAccess());
  const list = items.map(({ source }) => source).join('\0');
  const reader = useMemo(
    () => createMediaSizeReader(previews, stagedSources, list === '' ? [] : list.split('\0'), prefetchCount),
    [previews, stagedSources, list, prefetchCount],
  );
  return useSyncExternalStore(reader.subscribe, reader.get);
}
