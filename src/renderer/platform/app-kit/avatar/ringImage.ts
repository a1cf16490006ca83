import type { AvatarShape } from '../../../../foundation/model/bots/avatarShapes.ts';
import { mascotBodyOutlinePath } from '../../mascot/stillMascot.ts';

/** Canvas pixels to each pixel of the ring, so that its edge is smooth. */
const resolution = 4;
const leastAlpha = 16;

/** A ring around a body that runs smoothly round corners where a stroke would have edges. For few and small marks. */
export function smoothShapeRingImage(shape: AvatarShape, sizePx: number, ringPx: number): string | undefined {
  if (typeof document === 'undefined' || typeof Path2D === 'undefined') return undefined;
  const margin = Math.round(ringPx * resolution);
  const bodySide = Math.round(sizePx * resolution);
  const side = bodySide + 2 * margin;
  const outline = / d="([^"]+)"/.exec(mascotBodyOutlinePath(shape, bodySide))?.[1];
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = side;
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context || !outline) return undefined;

  context.translate(margin, margin);
  context.fillStyle = '#fff';
  context.fill(new Path2D(outline));
  const ring = ringAround(context.getImageData(0, 0, side, side).data, side, ringPx * resolution);
  if (!ring) return undefined;
  context.putImageData(new ImageData(ring, side, side), 0, 0);
  return `url("${canvas.toDataURL('image/png')}")`;
}

/** The white pixels up to `width` away from those that are covered. Undefined when no pixel is covered. */
export function ringAround(
  rgba: Uint8ClampedArray,
  side: number,
  width: number,
): Uint8ClampedArray<ArrayBuffer> | undefined {
  const isInside = Uint8Array.from({ length: side * side }, (_, index) =>
    rgba[4 * index + 3]! > leastAlpha ? 1 : 0,
  );
  if (!isInside.includes(1)) return undefined;
  const ring = new Uint8ClampedArray(4 * side * side);
  const reach = Math.ceil(width);
  for (let y = 0; y < side; y++) {
    for (let x = 0; x < side; x++) {
      const index = y * side + x;
      if (isInside[index]) continue;
      const left = width - Math.sqrt(nearestSquared(isInside, side, x, y, reach));
      if (left < 0) continue;
      ring.fill(255, 4 * index, 4 * index + 3);
      ring[4 * index + 3] = Math.round(255 * Math.min(1, left));
    }
  }
  return ring;
}

function nearestSquared(isInside: Uint8Array, side: number, x: number, y: number, reach: number): number {
  let nearest = Infinity;
  for (let row = Math.max(0, y - reach); row <= Math.min(side - 1, y + reach); row++) {
    for (let column = Math.max(0, x - reach); column <= Math.min(side - 1, x + reach); column++) {
      if (isInside[row * side + column]) nearest = Math.min(nearest, (row - y) ** 2 + (column - x) ** 2);
    }
  }
  return nearest;
}
