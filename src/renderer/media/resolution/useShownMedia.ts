import { useEffect, useMemo, useState } from 'react';
import type { ImageRendition } from '../../../contracts/host/imageRendition.ts';
import { useClient } from '../../client/useClient.tsx';
import { useMediaAccess } from '../mediaAccess.ts';
import { isReadyImage, type ReadyMedia, resolveAgain } from './mediaCaches.ts';
import {
  useMediaRetry,
  useReadyTile,
  useReconnectGeneration,
  useResolvedMedia,
  useStagedMediaHandoff,
} from './useResolvedMedia.ts';

export type ShownMedia =
  | { phase: 'loading'; standIn: ReadyMedia | null }
  | { phase: 'ready'; media: ReadyMedia; standIn: ReadyMedia | null; onError(): void }
  /**
   * `isUnreadable`: the file is there, but the browser can't show it, however often it tries. `standIn` is set when
   * only this size couldn't be loaded, such as without a network.
   */
  | {
      phase: 'failed';
      /** The file is gone, or isn't a picture that can be shown. */
      isMissing: boolean;
      isUnreadable: boolean;
      standIn: ReadyMedia | null;
      retry(): void;
    };

/** A small picture tells more than a failure. After a reconnection the large one comes by itself. */
export const preferStandIn = (shown: ShownMedia): ShownMedia =>
  shown.phase === 'failed' && shown.standIn ? { phase: 'loading', standIn: shown.standIn } : shown;

interface BrokenMedia {
  media: ReadyMedia;
  generation: number;
  /** Absent until its address has answered: no retry is offered for a file that can only be downloaded. */
  isUnreadable?: boolean;
}

/** An element doesn't tell whether it couldn't read a file or never received it. */
async function areBytesThere(src: string): Promise<boolean> {
  if (/^(data|blob):/.test(src)) return true;
  // The page may read no other address.
  if (!src.startsWith('https:')) return false;
  try {
    const signal = AbortSignal.timeout(10_000);
    const { ok, body } = await fetch(src, { headers: { range: 'bytes=0-0' }, signal });
    await body?.cancel();
    return ok;
  } catch {
    return false;
  }
}

/**
 * Follows a source until it is shown or has failed. `standIn` is the same picture in another size, if one is at hand.
 */
export function useShownMedia(source: string, rendition: ImageRendition = 'preview'): ShownMedia {
  const access = useMediaAccess();
  const { stagedSources } = useClient().transcript;
  const resolved = useResolvedMedia(source, true, rendition);
  const preview = useResolvedMedia(source, false);
  const tile = useReadyTile(source);
  // Read once: the staged source is released before the new picture has painted.
  const stagedSource = useMemo(() => stagedSources.stagedSourceFor(source), [stagedSources, source]);
  const { placeholder, hold } = useStagedMediaHandoff(source, stagedSource);
  const retryOnce = useMediaRetry();
  const generation = useReconnectGeneration();
  /** What the element couldn't load. After a reconnection it gets another try. */
  const [broken, setBroken] = useState<BrokenMedia | null>(null);

  const isWaiting = resolved === null;
  useEffect(() => (isWaiting ? hold() : undefined), [isWaiting, hold]);

  const standIn = isReadyImage(preview) ? preview : (tile?.media ?? placeholder);
  if (resolved === null) return { phase: 'loading', standIn };
  const failure = broken?.media === resolved && broken.generation === generation ? broken : null;
  if (failure && failure.isUnreadable === undefined) return { phase: 'loading', standIn };
  if (resolved.status !== 'ready' || failure) {
    const staleSrc = resolved.status === 'ready' ? resolved.src : undefined;
    const isUnreadable = failure?.isUnreadable ?? false;
    return {
      phase: 'failed',
      isMissing: resolved.status === 'missing',
      isUnreadable,
      standIn: resolved.status === 'unavailable' ? standIn : null,
      retry: () => resolveAgain(access, source, rendition, staleSrc),
    };
  }
  return {
    phase: 'ready',
    media: resolved,
    standIn,
    onError() {
      if (retryOnce({ source, failedSrc: resolved.src, rendition })) return;
      const failed = { media: resolved, generation };
      setBroken(failed);
      void areBytesThere(resolved.src).then((isUnreadable) =>
        setBroken((newest) => (newest === failed ? { ...failed, isUnreadable } : newest)),
      );
    },
  };
}
