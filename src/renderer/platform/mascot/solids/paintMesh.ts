import type { Vec2, Vec3 } from '../geometry/vectors.ts';
import type { Mesh, PaintedPath } from '../model.ts';
import { loopPath } from '../svg/numbers.ts';
import { FillGroups } from './fillGroups.ts';

export interface View {
  /** A body point or direction, as the viewer sees it. */
  rotate: (vector: Vec3) => Vec3;
  /** Where a seen point lies in the drawing. */
  place: (point: Vec3) => Vec2;
  /** Pixels to a body unit. */
  radius: number;
  /** The fill of a surface that faces this way. */
  shade: (normal: Vec3) => string;
}

/** Faces closer to edge-on than this cover nothing. */
const facing = 1e-6;

/** Flat-shaded faces from back to front; the hull's and the caps come last, one path to a fill. */
export function paintMesh({ vertices, faces }: Mesh, { rotate, place, shade }: View): PaintedPath[] {
  const seen = vertices.map(rotate);
  const bounding = new FillGroups();
  const inner: { painted: PaintedPath; depth: number }[] = [];
  for (const { corners, isBounding } of faces) {
    const polygon = corners.map((corner) => seen[corner]).filter((point) => point !== undefined);
    const [nx, ny, nz] = normalOf(polygon);
    const length = Math.hypot(nx, ny, nz);
    if (length === 0 || nz <= facing * length) continue;
    const painted = { fill: shade([nx / length, ny / length, nz / length]), d: loopPath(polygon.map(place)) };
    if (isBounding) bounding.add(painted.fill, painted.d);
    else inner.push({ painted, depth: polygon.reduce((sum, [, , z]) => sum + z, 0) / polygon.length });
  }
  inner.sort((a, b) => a.depth - b.depth);
  return [...inner.map(({ painted }) => painted), ...bounding.paths()];
}

/** Sums over all edges, so a face may have any number of corners. */
function normalOf(polygon: readonly Vec3[]): Vec3 {
  let [nx, ny, nz] = [0, 0, 0];
  let from = polygon.at(-1);
  for (const to of polygon) {
    if (from) {
      nx += (from[1] - to[1]) * (from[2] + to[2]);
      ny += (from[2] - to[2]) * (from[0] + to[0]);
      nz += (from[0] - to[0]) * (from[1] + to[1]);
    }
    from = to;
  }
  return [nx, ny, nz];
}
