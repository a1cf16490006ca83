import { useState } from 'react';
import type { ImageRendition } from '../../../contracts/host/imageRendition.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { perAccess, useMediaAccess } from '../mediaAccess.ts';
import { upgradeRendition } from '../resolution/renditionChoice.ts';
import { preferStandIn, type ShownMedia, useShownMedia } from '../resolution/useShownMedia.ts';
import { createImageWarmCache, type PaintIdentity } from '../resolution/warmImages.ts';
import './tiles.css';

const warmImagesOf = perAccess(() => createImageWarmCache());

/** The rendition for a square with this edge. Without one, the preview. */
export function useTileRendition(edgePx: number | undefined): ImageRendition {
  const [current, setCurrent] = useState<ImageRendition>();
  const next = upgradeRendition(current, (edgePx ?? Number.NaN) * devicePixelRatio);
  if (next !== current) setCurrent(next);
  return (edgePx && next) || 'preview';
}

export interface MediaPictureProps {
  shown: Exclude<ShownMedia, { phase: 'failed' }>;
  paint?: PaintIdentity | undefined;
}

/** Fills its parent with the picture, or a film's first frame. Until that has loaded, the stand-in shows below it. */
export function MediaPicture({ shown, paint }: MediaPictureProps) {
  const warmImages = warmImagesOf(useMediaAccess());
  const [keepWarm] = useState(warmImages.row);
  const [loadedSrc, setLoadedSrc] = useState<string>();
  const media = shown.phase === 'ready' ? shown.media : null;
  const isLoaded = media !== null && loadedSrc === media.src;

  const standInSrc = shown.standIn?.src ?? (paint && warmImages.retainedPaintSource(paint));
  const onError = shown.phase === 'ready' ? shown.onError : undefined;
  const notePainted = (src: string) => {
    setLoadedSrc(src);
    keepWarm(src);
    if (paint) warmImages.recordPaint(paint, src);
  };
  return (
    <span className="tamb-media-picture" data-loading={(!isLoaded && !standInSrc) || undefined}>
      {!isLoaded && standInSrc && standInSrc !== media?.src && (
        <img key={standInSrc} src={standInSrc} alt="" draggable={false} />
      )}
      {media?.kind === 'image' && (
        <img
          key={media.src}
          src={media.src}
          alt=""
          draggable={false}
          onLoad={() => notePainted(media.src)}
          onError={onError}
        />
      )}
      {media?.kind === 'video' && (
        <video
          src={media.src}
          muted
          preload="metadata"
          onLoadedData={() => setLoadedSrc(media.src)}
          onError={onError}
        />
      )}
    </span>
  );
}

export interface MediaImageViewProps {
  source: string;
  /** The edge of the square that it fills. Without it, the preview is shown. */
  sizePx?: number;
}

/** A thumbnail that does nothing by itself. */
export function MediaImageView({ source, sizePx }: MediaImageViewProps) {
  const shown = preferStandIn(useShownMedia(source, useTileRendition(sizePx)));
  return shown.phase === 'failed' ? <Icon name="image" size="sm" /> : <MediaPicture shown={shown} />;
}
