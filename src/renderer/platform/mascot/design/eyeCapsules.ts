import type { Vec3 } from '../geometry/vectors.ts';
import { eyeSpacing } from './space.ts';

/** An eye's upper and lower end on the ball. */
export interface EyeCapsule {
  A: Vec3;
  B: Vec3;
}

const halfHeight = 0.17;

const capsule = (side: -1 | 1): EyeCapsule => {
  const x = (side * eyeSpacing) / 2;
  const z = Math.sqrt(1 - x * x - halfHeight * halfHeight);
  return { A: [x, halfHeight, z], B: [x, -halfHeight, z] };
};

/** The left eye, then the right. */
export const eyeCapsules: readonly EyeCapsule[] = [capsule(-1), capsule(1)];
