import { outlineTolerance, spriteUnit } from '../design/space.ts';
import { simplifyLoop } from '../geometry/simplifyLoop.ts';
import type { Loop } from '../geometry/polygons.ts';
import type { BodyPose, Rotation } from '../geometry/rotation.ts';
import type { Vec2 } from '../geometry/vectors.ts';
import { createRecentlyUsed } from '../../../../foundation/recentlyUsed.ts';
import { loopPath } from '../svg/numbers.ts';
import { pumpkinRadius } from './pumpkin.ts';
import { bandAt, radiusTable } from './radiusTable.ts';
import { directionCount } from './reaches.ts';
import { stanceRotation } from './stance.ts';
import { type StemShape, stemSilhouette } from './stemSilhouette.ts';

export interface RadialSilhouette {
  /** How far the body reaches in each screen direction, in body units. */
  reaches: Float64Array;
  /** The outline, in a square of the asked side. */
  body: Loop;
  path: string;
  stem: StemShape;
}

const directions = Array.from({ length: directionCount }, (_, k): Vec2 => {
  const angle = (k / directionCount) * 2 * Math.PI;
  return [Math.cos(angle), Math.sin(angle)];
});

/** Rays that lean out of the screen's plane, the flattest first: those reach farthest. */
const rays = Array.from({ length: 41 }, (_, k) => {
  const angle = (Math.ceil(k / 2) * (k % 2 === 0 ? 1 : -1) * 3 * Math.PI) / 180;
  return { lean: Math.cos(angle), depth: Math.sin(angle) };
});

const recent = createRecentlyUsed<RadialSilhouette>(256);

/** The outline of the radial body and its stem at a pose, in a square of this side. */
export const radialSilhouette = (pose: BodyPose, side: number): RadialSilhouette =>
  recent(`${side} ${pose.yaw} ${pose.pitch} ${pose.roll}`, () => measure(pose, side));

function measure(pose: BodyPose, side: number): RadialSilhouette {
  const rotation = stanceRotation(pose);
  const unit = spriteUnit(side);
  const reaches = Float64Array.from(directions, (direction) => reachIn(direction, rotation));
  const points = directions.map(([x, y], k): Vec2 => {
    const reach = unit * (reaches[k] ?? 0);
    return [side / 2 + reach * x, side / 2 - reach * y];
  });
  const body = simplifyLoop(points, outlineTolerance);
  return { reaches, body, path: loopPath(body), stem: stemSilhouette(rotation, side, reaches) };
}

function reachIn([tx, ty]: Vec2, r: Rotation): number {
  const { outer, outerBands } = radiusTable();
  let reach = 0;
  for (const { lean, depth } of rays) {
    if (lean * outer <= reach) break;
    const [vx, vy] = [tx * lean, ty * lean];
    const y = r[1] * vx + r[4] * vy + r[7] * depth;
    if (lean * (outerBands[bandAt(y)] ?? outer) <= reach) continue;
    const x = r[0] * vx + r[3] * vy + r[6] * depth;
    const z = r[2] * vx + r[5] * vy + r[8] * depth;
    reach = Math.max(reach, pumpkinRadius(x, y, z) * lean);
  }
  return reach;
}
