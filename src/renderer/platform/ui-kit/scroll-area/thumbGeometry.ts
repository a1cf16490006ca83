import { clamp } from '../../../../foundation/clamp.ts';

export interface ScrollDimensions {
  trackPx: number;
  viewportPx: number;
  contentPx: number;
  /** From the top or the left end, also where text runs from right to left. */
  offsetPx: number;
}

export interface ThumbGeometry {
  isScrollable: boolean;
  thumbPx: number;
  thumbOffsetPx: number;
  /** How far the content moves with the thumb. */
  scrollForThumbMove(movePx: number): number;
  /** Where to scroll for the thumb's middle to lie at a point of the track. */
  scrollForTrackPoint(pointPx: number): number;
}

/** A shorter thumb is hard to catch. */
const leastThumbPx = 24;

export function thumbGeometry({ trackPx, viewportPx, contentPx, offsetPx }: ScrollDimensions): ThumbGeometry {
  const overflowPx = Math.max(0, contentPx - viewportPx);
  const share = contentPx > 0 ? viewportPx / contentPx : 1;
  const thumbPx = Math.min(trackPx, Math.max(leastThumbPx, trackPx * share));
  const travelPx = trackPx - thumbPx;
  const scrollPerPx = travelPx > 0 ? overflowPx / travelPx : 0;
  return {
    isScrollable: overflowPx > 0,
    thumbPx,
    thumbOffsetPx: overflowPx > 0 ? (offsetPx / overflowPx) * travelPx : 0,
    scrollForThumbMove: (movePx) => movePx * scrollPerPx,
    scrollForTrackPoint: (pointPx) => clamp((pointPx - thumbPx / 2) * scrollPerPx, 0, overflowPx),
  };
}
