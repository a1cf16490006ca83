import { bodies } from '../design/bodies.ts';
import { leastSpriteSide, outlineTolerance } from '../design/space.ts';
import { simplifyLoop } from '../geometry/simplifyLoop.ts';
import type { BodyPose } from '../geometry/rotation.ts';
import type { Vec2 } from '../geometry/vectors.ts';
import type { BodyKey } from '../model.ts';
import { createRecentlyUsed } from '../../../../foundation/recentlyUsed.ts';
import { loopPath } from '../svg/numbers.ts';
import { projectionAt } from './projection.ts';
import { solidSilhouette } from './silhouette.ts';
import { silhouetteSource } from './silhouetteSource.ts';

export interface SilhouetteGeometry {
  outline: readonly Vec2[];
  path: string;
}

const byteBudget = 16 * 2 ** 20;

const recent = createRecentlyUsed<SilhouetteGeometry>(
  byteBudget,
  ({ outline, path }) => path.length + 64 * outline.length,
);

/**
 * Outlines are kept for whole steps of turning, so that they soon repeat. A step moves an edge by less than a fifth of a
 * pixel; the eyes, which show every turn, are placed exactly.
 */
function stepAt(side: number): number {
  return 2 ** Math.min(0, Math.floor(Math.log2(leastSpriteSide / side)));
}

/** A ball's or solid body's outline at a pose, in a square of this side. */
export function silhouetteAt(body: BodyKey, pose: BodyPose, side: number): SilhouetteGeometry {
  const { silhouette } = bodies[body];
  const period = silhouette.kind === 'solid' ? silhouette.yawPeriod : undefined;
  const yaw = period === undefined ? pose.yaw : pose.yaw - period * Math.floor(pose.yaw / period);
  const step = stepAt(side);
  const upright = uprightAt(body, Math.round(yaw / step) * step, Math.round(pose.pitch / step) * step, side);
  return pose.roll === 0 ? upright : leaning(upright, pose.roll, side);
}

const uprightAt = (body: BodyKey, yaw: number, pitch: number, side: number): SilhouetteGeometry =>
  recent(`${body} ${side} ${yaw} ${pitch}`, () => {
    const points = solidSilhouette(silhouetteSource(body), projectionAt({ yaw, pitch, roll: 0 }, side));
    return geometryOf(simplifyLoop(points, outlineTolerance));
  });

const geometryOf = (outline: readonly Vec2[]): SilhouetteGeometry => ({ outline, path: loopPath(outline) });

/** Leaning only turns the drawing. */
function leaning({ outline }: SilhouetteGeometry, roll: number, side: number): SilhouetteGeometry {
  const angle = (roll * Math.PI) / 180;
  const [cos, sin, middle] = [Math.cos(angle), Math.sin(angle), side / 2];
  return geometryOf(
    outline.map((point): Vec2 => {
      const [dx, dy] = [point[0] - middle, point[1] - middle];
      return [middle + cos * dx - sin * dy, middle + sin * dx + cos * dy];
    }),
  );
}
