import { clamp } from '../../../../foundation/clamp.ts';
import { outlineReach } from '../geometry/outlineReach.ts';
import { boundsOf, type Loop } from '../geometry/polygons.ts';
import { mix, type Vec2 } from '../geometry/vectors.ts';
import type { Mesh } from '../model.ts';
import { counterClockwise, joinRings, type Ring, scaledRing } from './rings.ts';

const meshRings = 17;
/** Below 1 the body swells like a cushion, at 1 like an egg. */
const swelling = 0.62;
const silhouetteRings = 17;
const silhouettePoints = 80;
const angleBins = 180;

/** A body that swells from its outline towards the viewer and away. */
export const loftMesh = (outline: Loop, depth: number): Mesh =>
  joinRings(ringsOf(counterClockwise(outline), depth, meshRings), false);

export interface LoftRings {
  rings: readonly Ring[];
  centre: Vec2;
  depth: number;
}

export function loftRings(outline: Loop, depth: number): LoftRings {
  const every = Math.ceil(outline.length / silhouettePoints);
  const thinned = outline.filter((_, index) => index % every === 0);
  return { rings: ringsOf(thinned, depth, silhouetteRings), centre: middleOf(thinned), depth };
}

function ringsOf(outline: Loop, depth: number, count: number): Ring[] {
  const centre = middleOf(outline);
  return Array.from({ length: count }, (_, k) => {
    const angle = -Math.PI / 2 + (Math.PI * k) / (count - 1);
    const scale = Math.max(0, Math.cos(angle)) ** swelling;
    return scaledRing(outline, centre, scale, depth * Math.sin(angle));
  });
}

function middleOf(outline: Loop): Vec2 {
  const { left, right, top, bottom } = boundsOf(outline);
  return [(left + right) / 2, (top + bottom) / 2];
}

/** How far a loft stands out towards the viewer at a place of its front. */
export function loftHeight({ rings, centre: [cx, cy], depth }: LoftRings): (x: number, y: number) => number {
  const middle = (rings[rings.length >> 1] ?? []).map(([x, y]): Vec2 => [x, y]);
  const reachAt = outlineReach([middle], [cx, cy]);
  const reaches = Array.from({ length: angleBins }, (_, bin) =>
    reachAt(((bin + 0.5) / angleBins) * 2 * Math.PI - Math.PI),
  );
  return (x, y) => {
    const distance = Math.hypot(x - cx, y - cy);
    if (distance === 0) return depth;
    const place = ((Math.atan2(y - cy, x - cx) + Math.PI) / (2 * Math.PI)) * angleBins - 0.5;
    const bin = Math.floor(place);
    const [before = 0, after = 0] = [reaches.at(bin), reaches[(bin + 1) % angleBins]];
    const share = clamp(distance / Math.max(1e-8, mix(before, after, place - bin)), 0, 1);
    return depth * Math.sqrt(Math.max(0, 1 - share ** (2 / swelling)));
  };
}
