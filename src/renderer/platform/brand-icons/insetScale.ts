import { clamp } from '../../../foundation/clamp.ts';
import type { PixelBox } from './raster.ts';

const step = 0.04;
const steps = 10;

/** Points around the plate's edge, corners included. A picture that reaches all of them leaves no gap. */
const probes: readonly (readonly [x: number, y: number])[] = [
  [0.5, 0.01],
  [0.5, 0.99],
  [0.01, 0.5],
  [0.99, 0.5],
  [0.07, 0.07],
  [0.93, 0.07],
  [0.07, 0.93],
  [0.93, 0.93],
];

/** How much larger than the plate a shape has to be to cover it. Undefined when it would lose too much. */
export function insetScale(
  isSolid: Uint8Array,
  size: number,
  box: PixelBox,
  aspect: number,
): number | undefined {
  const [across, down] = aspect >= 1 ? [aspect, 1] : [1, 1 / aspect];
  const cellOf = (point: number, factor: number, cells: number) => {
    const cell = Math.floor(((point - 0.5) / factor + 0.5) * cells);
    return clamp(cell, 0, cells - 1);
  };
  for (let index = 0; index <= steps; index++) {
    const scale = 1 + index * step;
    const isCovered = probes.every(([x, y]) => {
      const column = box.left + cellOf(x, across * scale, box.right - box.left);
      const row = box.top + cellOf(y, down * scale, box.bottom - box.top);
      return isSolid[row * size + column] === 1;
    });
    if (isCovered) return scale;
  }
  return undefined;
}
