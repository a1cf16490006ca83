import { boundsOf, type Loop } from '../geometry/polygons.ts';
import type { Mesh } from '../model.ts';
import { counterClockwise, joinRings, type Ring, scaledRing } from './rings.ts';

/** Steps from the straight side to the flat face. */
const meshSteps = 4;
const silhouetteSteps = 5;

/** An outline pushed out to both sides, with rounded edges. */
export function extrusionMesh(outline: Loop, halfDepth: number, bevel: number): Mesh {
  const fitting = Math.min(0.8 * halfDepth, bevel);
  return joinRings(bevelRings(counterClockwise(outline), halfDepth, fitting, meshSteps), true);
}

/** The same body as rings from back to front. */
export function bevelRings(outline: Loop, halfDepth: number, bevel: number, steps = silhouetteSteps): Ring[] {
  const { left, right, top, bottom } = boundsOf(outline);
  const half = Math.max(0.0001, Math.min((right - left) / 2, (bottom - top) / 2));
  const front = Array.from({ length: steps + 1 }, (_, step) => {
    const angle = ((step / steps) * Math.PI) / 2;
    return {
      depth: halfDepth - bevel + bevel * Math.sin(angle),
      scale: 1 - (bevel / half) * (1 - Math.cos(angle)),
    };
  });
  const back = front.map(({ depth, scale }) => ({ depth: -depth, scale })).reverse();
  const centre = [(left + right) / 2, (top + bottom) / 2] as const;
  return [...back, ...front].map(({ depth, scale }) => scaledRing(outline, centre, scale, depth));
}
