import { convexHull3 } from '../geometry/hull3d.ts';
import type { Vec3 } from '../geometry/vectors.ts';
import type { Mesh } from '../model.ts';

/** The convex body around a cloud of points. */
export const hullMesh = (points: readonly Vec3[]): Mesh => ({
  kind: 'mesh',
  vertices: points,
  faces: convexHull3(points).map((corners) => ({ corners, isBounding: true })),
});
