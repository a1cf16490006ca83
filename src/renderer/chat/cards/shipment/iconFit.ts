import {
  areClose,
  colourTextOf,
  medianColourOf,
  type Pixel,
  type PixelGrid,
  placedPixelsOf,
} from '../images/pixelGrid.ts';

/** `inkReach` is the distance from the centre to the farthest ink, where 1 is half the icon's side. */
export type IconFit =
  | { kind: 'glyph'; ink: 'light' | 'dark'; inkReach: number }
  | { kind: 'tile'; backdrop: string; inkReach: number }
  | { kind: 'cover' };

export const ICON_GRID_SIDE = 32;

const OUTER_BAND = 1;
const RING_BAND = 4;
const RING_OPAQUE_SHARE = 0.9;
const BACKDROP_SHARE = 0.8;
const TOLERANCE = 24;

const isOpaque = ([, , , alpha]: Pixel) => alpha >= 128;

/** How a square site icon is best set into a round badge. */
export function iconFitOf(grid: PixelGrid, side: number): IconFit {
  const all = placedPixelsOf(grid, side).map(({ x, y, pixel }) => ({
    pixel,
    band: Math.min(x, y, side - 1 - x, side - 1 - y),
    reach: Math.hypot(x + 0.5 - side / 2, y + 0.5 - side / 2) / (side / 2),
  }));
  const opaque = all.filter(({ pixel }) => isOpaque(pixel));
  const reachOf = (ink: typeof all) => Math.max(0, ...ink.map(({ reach }) => reach));
  const ring = all.filter(({ band }) => band >= OUTER_BAND && band < RING_BAND).map(({ pixel }) => pixel);
  const opaqueRing = ring.filter(isOpaque);

  const hasOpenEdge = all.some(({ band, pixel }) => band < OUTER_BAND && !isOpaque(pixel));
  if (hasOpenEdge || opaqueRing.length < ring.length * RING_OPAQUE_SHARE) {
    const [red, green, blue] = medianColourOf(opaque.map(({ pixel }) => pixel));
    return {
      kind: 'glyph',
      ink: Math.min(red, green, blue) > 200 ? 'light' : 'dark',
      inkReach: reachOf(opaque),
    };
  }
  const backdrop = medianColourOf(opaqueRing);
  const isBackdrop = (pixel: Pixel) => !isOpaque(pixel) || areClose(pixel, backdrop, TOLERANCE);
  if (ring.filter(isBackdrop).length < ring.length * BACKDROP_SHARE) return { kind: 'cover' };
  const inkReach = reachOf(opaque.filter(({ pixel }) => !isBackdrop(pixel)));
  return { kind: 'tile', backdrop: colourTextOf(backdrop), inkReach };
}
