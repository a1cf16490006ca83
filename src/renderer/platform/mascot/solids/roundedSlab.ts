import type { Loop } from '../geometry/polygons.ts';
import type { Vec2, Vec3 } from '../geometry/vectors.ts';

const edgeSteps = 6;

/** A slab whose edge is a quarter circle all round. */
export function roundedSlabPoints(outline: Loop, halfDepth: number, edge: number): Vec3[] {
  const normals = outline.map((_, index) => outwardNormal(outline, index));
  const points: Vec3[] = [];
  for (let step = 0; step <= edgeSteps; step++) {
    const angle = ((step / edgeSteps) * Math.PI) / 2;
    const inset = edge * (1 - Math.cos(angle));
    const depth = halfDepth - edge + edge * Math.sin(angle);
    outline.forEach(([x, y], index) => {
      const [nx, ny] = normals[index] ?? [0, 0];
      points.push([x - nx * inset, y - ny * inset, depth], [x - nx * inset, y - ny * inset, -depth]);
    });
  }
  return points;
}

function outwardNormal(outline: Loop, index: number): Vec2 {
  const [x, y] = outline[index] ?? [0, 0];
  const [ax, ay] = outline.at(index - 1) ?? [x, y];
  const [bx, by] = outline[(index + 1) % outline.length] ?? [x, y];
  const length = Math.hypot(bx - ax, by - ay) || 1;
  const [nx, ny] = [(by - ay) / length, (ax - bx) / length];
  return nx * x + ny * y < 0 ? [-nx, -ny] : [nx, ny];
}
