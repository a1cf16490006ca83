import { clamp } from '../../../../foundation/clamp.ts';
import { unknownVariant } from '../unknownVariant.ts';
import type { Direction, SnapshotGeometry, ViewportMode } from './types.ts';

export const directionOf = (deltaPx: number): Direction => (deltaPx > 0 ? 1 : deltaPx < 0 ? -1 : 0);

export const maxScrollTopOf = (totalSizePx: number, viewportHeightPx: number): number =>
  Math.max(0, totalSizePx - viewportHeightPx);

export const clampScrollTop = (px: number, totalSizePx: number, viewportHeightPx: number): number =>
  clamp(px, 0, maxScrollTopOf(totalSizePx, viewportHeightPx));

export const distanceFromBottomOf = ({ totalSizePx, viewport }: SnapshotGeometry): number =>
  Math.max(0, totalSizePx - viewport.viewportHeightPx - viewport.scrollTopPx);

export const isPinned = ({ viewport }: SnapshotGeometry): boolean => viewport.mode.kind === 'pinned-bottom';

/** Browsers snap the scroll position to device pixels, so one pixel is the finest difference that counts. */
export const isWithinPixel = (onePx: number, otherPx: number): boolean => Math.abs(onePx - otherPx) <= 1;

export function viewportModesEqual(one: ViewportMode, other: ViewportMode): boolean {
  switch (one.kind) {
    case 'pinned-bottom':
      return other.kind === one.kind && (one.overscrollDepthPx ?? 0) === (other.overscrollDepthPx ?? 0);
    case 'anchored':
      return other.kind === one.kind && one.rowId === other.rowId && one.edgeOffsetPx === other.edgeOffsetPx;
    case 'free':
      return other.kind === one.kind && one.lastUserDirection === other.lastUserDirection;
    default:
      return unknownVariant('viewport mode', one);
  }
}
