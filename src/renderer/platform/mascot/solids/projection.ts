import { spriteUnit } from '../design/space.ts';
import { type BodyPose, poseRotation, rotate } from '../geometry/rotation.ts';
import type { Vec2, Vec3 } from '../geometry/vectors.ts';

/** From a body to its drawing, at one pose and size. */
export interface Projection {
  project: (point: Vec3) => Vec2;
  rotate: (vector: Vec3) => Vec3;
  /** The body's directions that point right and up on the screen. */
  across: Vec3;
  up: Vec3;
  /** The drawing point of the body's middle. */
  origin: Vec2;
  /** Pixels to a body unit. */
  radius: number;
}

/** From a body's own units to a square of this side, with y down. */
export function projectionAt(pose: BodyPose, side: number): Projection {
  const rotation = poseRotation(pose);
  const [middle, radius] = [side / 2, spriteUnit(side)];
  return {
    project: (point) => [
      middle + radius * (rotation[0] * point[0] + rotation[1] * point[1] + rotation[2] * point[2]),
      middle - radius * (rotation[3] * point[0] + rotation[4] * point[1] + rotation[5] * point[2]),
    ],
    rotate: (vector) => rotate(rotation, vector),
    across: [rotation[0], rotation[1], rotation[2]],
    up: [rotation[3], rotation[4], rotation[5]],
    origin: [middle, middle],
    radius,
  };
}
