import { bodies } from '../design/bodies.ts';
import type { BodyPose } from '../geometry/rotation.ts';
import type { Balls, BodyKey, Mesh, PaintedPath } from '../model.ts';
import { buildSolid } from './buildSolid.ts';
import { createShade } from './lighting.ts';
import { paintBalls } from './paintBalls.ts';
import { paintMesh, type View } from './paintMesh.ts';
import { projectionAt } from './projection.ts';

const solids = new Map<BodyKey, Mesh | Balls>();

/** A solid body's shaded faces at a pose, in a square of this side. */
export function proofFaces(body: BodyKey, pose: BodyPose, side: number, ink: string): PaintedPath[] {
  const { silhouette } = bodies[body];
  if (silhouette.kind !== 'solid') return [];
  const solid = solids.get(body) ?? buildSolid(body, silhouette.solid);
  solids.set(body, solid);
  const { rotate, radius, origin } = projectionAt(pose, side);
  const view: View = {
    rotate,
    radius,
    place: ([x, y]) => [origin[0] + radius * x, origin[1] - radius * y],
    shade: createShade(ink),
  };
  return solid.kind === 'mesh' ? paintMesh(solid, view) : paintBalls(solid.balls, view);
}
