import { useCallback, useEffect, useRef } from 'react';
import type { ImageRendition } from '../../../contracts/host/imageRendition.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useMediaAccess } from '../mediaAccess.ts';
import {
  isReadyImage,
  type MediaRetry,
  mediaResolverFor,
  type ReadyMedia,
  type ResolvedMedia,
  readyTilesOf,
  retryMedia,
} from './mediaCaches.ts';
import { useResolution } from './useResolution.ts';

export const useReconnectGeneration = (): number =>
  useStoreSelector(useClient().connection.snapshots, ({ reconnectGeneration }) => reconnectGeneration);

/** Null while it is being resolved. A reconnection or a retry asks again, even while an earlier attempt hangs. */
export function useResolvedMedia(
  source: string,
  isEnabled = true,
  rendition: ImageRendition = 'preview',
): ResolvedMedia | null {
  const resolver = mediaResolverFor(useMediaAccess(), rendition);
  const retries = useStoreSelector(resolver.retryCounts, (counts) => counts.get(source) ?? 0);
  return useResolution(resolver, source, isEnabled, useReconnectGeneration() + retries);
}

/** The returned function tells whether a retry began. */
export function useMediaRetry(): (retry: MediaRetry) => boolean {
  const access = useMediaAccess();
  return (retry) => retryMedia(access, retry);
}

export interface ReadyTile {
  rendition: ImageRendition;
  media: ReadyMedia;
}

/** A tile that another view has resolved. Never asks for one. */
export function useReadyTile(source: string): ReadyTile | null {
  const rendition = useStoreSelector(readyTilesOf(useMediaAccess()), (tiles) => tiles.get(source));
  const media = useResolvedMedia(source, false, rendition);
  return rendition && isReadyImage(media) ? { rendition, media } : null;
}

/** A sent file changes its path when it arrives. Until the new one is resolved, the staged file's picture stands in. */
export function useStagedMediaHandoff(liveSource: string, stagedSource: string | undefined) {
  const { stagedSources } = useClient().transcript;
  const previews = mediaResolverFor(useMediaAccess());
  const staged = useResolution(previews, stagedSource ?? '', false);
  const hold = useCallback(() => {
    if (stagedSource === undefined) return;
    const stop = previews.subscribe(stagedSource, () => {});
    return () => {
      stop();
      stagedSources.release(liveSource);
    };
  }, [previews, stagedSources, liveSource, stagedSource]);
  return { placeholder: isReadyImage(staged) ? staged : null, hold };
}

export function usePrefetchMedia(sources: readonly string[]): void {
  const previews = mediaResolverFor(useMediaAccess());
  const generation = useReconnectGeneration();
  const askedIn = useRef(new Map<string, number>());
  const list = sources.join('\0');
  useEffect(() => {
    for (const source of list.split('\0')) {
      if (source === '' || previews.peek(source) || askedIn.current.get(source) === generation) continue;
      askedIn.current.set(source, generation);
      reportOutcome('media-prefetch', previews.resolveOnce(source, generation));
    }
  }, [previews, list, generation]);
}
