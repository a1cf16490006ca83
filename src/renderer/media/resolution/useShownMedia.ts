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
   * Unreadable: the file is there, but the browser can't show it, however often it is tried. A stand-in is given when
   * only this size couldn't be had, as without a network.
   */
  | {
      phase: 'failed';
      /** Nobody has it any more, or not as a picture that can be shown. */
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
  /** Left out until its address has answered: nobody is to try again what can only be downloaded. */
  isUnreadable?: boolean;
}

/** An element doesn't tell a file that it can't read from one that didn't come. */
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

/** A source from asking to failing. `standIn` is the same picture as it is already at hand, in another size. */
export function useShownMedia(source: string, rendition: ImageRendition = 'preview'): ShownMedia {
  const access = useMediaAccess();
  const { stagedSources } = useClient().transcript;
  const resolved = useResolvedMedia(source, true, rendition);
  const preview = useResolvedMedia(source, false);
  const tile = useReadyTile(source);
  // Read once: the link is released before the new picture has painted.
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
