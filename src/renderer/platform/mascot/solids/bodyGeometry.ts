import { bodies } from '../design/bodies.ts';
import type { Loop } from '../geometry/polygons.ts';
import type { BodyPose } from '../geometry/rotation.ts';
import type { BodyKey, MascotAppearance, PaintedPath } from '../model.ts';
import { radialEyes } from '../radial/eyes.ts';
import { radialSilhouette } from '../radial/silhouette.ts';
import { stemPaint } from '../radial/stemPaint.ts';
import { bodyEyes } from './bodyEyes.ts';
import type { FlatEyes } from './eyesOnSolids.ts';
import { projectionAt } from './projection.ts';
import { silhouetteAt } from './silhouetteCache.ts';

export interface BodyGeometry {
  outline: Loop;
  path: string;
  /** What the body wears in colours of its own. */
  extras: readonly PaintedPath[];
}

/** Any body at a pose, in a square of this side. */
export function bodyGeometry(
  body: BodyKey,
  pose: BodyPose,
  side: number,
  appearance: MascotAppearance,
): BodyGeometry {
  if (bodies[body].silhouette.kind !== 'radial') return { ...silhouetteAt(body, pose, side), extras: [] };
  const { body: outline, path, stem } = radialSilhouette(pose, side);
  return { outline, path, extras: stemPaint(stem, appearance) };
}

/** Flat eyes laid onto a body that isn't the ball, as polygons in the same square. */
export function eyesOnBody(body: BodyKey, pose: BodyPose, side: number, eyes: FlatEyes): readonly Loop[] {
  if (bodies[body].silhouette.kind !== 'radial') return bodyEyes(body, eyes, projectionAt(pose, side));
  const down = Math.sin(eyes.shiftY);
  const moved = eyes.loops.map((loop) => loop.map(([x, y]) => [x, y - down] as const));
  return radialEyes(radialSilhouette(pose, side), pose, side, moved);
}
