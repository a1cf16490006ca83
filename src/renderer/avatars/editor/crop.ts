import { clamp } from '../../../foundation/clamp.ts';

export interface ImageSize {
  width: number;
  height: number;
}

export interface SourceImage extends ImageSize {
  dataUrl: string;
}

/** A square of the source, in its pixels. At zoom 1 it is the largest that fits. */
export interface Crop {
  zoom: number;
  centerX: number;
  centerY: number;
}

/** A picture that isn't saved yet. A generated one has no file name. */
export interface Candidate {
  source: SourceImage;
  crop: Crop;
  fileName: string | null;
}

export const MIN_ZOOM = 1;
export const MAX_ZOOM = 4;
export const VIEWPORT_PX = 240;

export const defaultCrop = ({ width, height }: ImageSize): Crop => ({
  zoom: MIN_ZOOM,
  centerX: width / 2,
  centerY: height / 2,
});

export const cropSideOf = ({ width, height }: ImageSize, zoom: number): number =>
  Math.min(width, height) / zoom;

/** Pixels of the viewport for each one of the source. */
export const screenScaleOf = (size: ImageSize, zoom: number): number => VIEWPORT_PX / cropSideOf(size, zoom);

/** The nearest crop that lies wholly within the source. */
export function clampCrop(size: ImageSize, crop: Crop): Crop {
  const zoom = clamp(crop.zoom, MIN_ZOOM, MAX_ZOOM);
  const half = cropSideOf(size, zoom) / 2;
  return {
    zoom,
    centerX: clamp(crop.centerX, half, size.width - half),
    centerY: clamp(crop.centerY, half, size.height - half),
  };
}
