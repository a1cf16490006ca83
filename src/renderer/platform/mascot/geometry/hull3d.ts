import { cross3, dot3, normalize3, subtract3, type Vec3 } from './vectors.ts';

export type Triangle = readonly [a: number, b: number, c: number];

interface Face {
  corners: Triangle;
  nx: number;
  ny: number;
  nz: number;
  offset: number;
}

/** How far a point must stand out, in body units, to count as outside. */
const epsilon = 1e-12;

/** The triangles of the convex body around the points, turned outward. Points on one plane have none. */
export function convexHull3(given: readonly Vec3[]): Triangle[] {
  const start = startTetrahedron(given);
  if (!start) return [];
  const points = given.map(nudge);
  const faceOf = (corners: Triangle): Face => {
    const [a, b, c] = [points[corners[0]], points[corners[1]], points[corners[2]]];
    const normal = a && b && c ? normalize3(cross3(subtract3(b, a), subtract3(c, a))) : origin;
    return { corners, nx: normal[0], ny: normal[1], nz: normal[2], offset: dot3(normal, a ?? origin) };
  };

  let faces = tetrahedronFaces(start, points).map(faceOf);
  const edgeKey = (from: number, to: number) => from * points.length + to;
  points.forEach(([x, y, z], index) => {
    const isVisible = (face: Face) => face.nx * x + face.ny * y + face.nz * z - face.offset > epsilon;
    if (!faces.some(isVisible)) return;
    const hidden: Face[] = [];
    const visibleEdges = new Map<number, readonly [number, number]>();
    for (const face of faces) {
      if (!isVisible(face)) hidden.push(face);
      else for (const edge of triangleEdges(face.corners)) visibleEdges.set(edgeKey(...edge), edge);
    }
    // Where a visible face meets a hidden one, a new face closes the gap to the point.
    for (const [a, b] of visibleEdges.values()) {
      if (!visibleEdges.has(edgeKey(b, a))) hidden.push(faceOf([a, b, index]));
    }
    faces = hidden;
  });
  return faces.map((face) => face.corners);
}

const origin: Vec3 = [0, 0, 0];

/** Many points on one flat side make a face's visibility a matter of rounding. Moved by a hair, none are level. */
function nudge([x, y, z]: Vec3, index: number): Vec3 {
  const hair = (seed: number) => (((index + 1) * seed) % 1) * 2e-5 - 1e-5;
  return [x + hair(0.754878), y + hair(0.569841), z + hair(0.381966)];
}

const triangleEdges = ([a, b, c]: Triangle) =>
  [
    [a, b],
    [b, c],
    [c, a],
  ] as const;

type Tetrahedron = readonly [number, number, number, number];

/** Four points far apart: the farther, the fewer faces are made only to be thrown away. */
function startTetrahedron(points: readonly Vec3[]): Tetrahedron | undefined {
  const first = points[0];
  if (!first) return undefined;
  const [a] = farthest(points, (point) => distance(point, first));
  const pointA = points[a] ?? first;
  const [b, length] = farthest(points, (point) => distance(point, pointA));
  const along = subtract3(points[b] ?? first, pointA);
  const [c, area] = farthest(points, (point) => Math.hypot(...cross3(along, subtract3(point, pointA))));
  const normal = cross3(along, subtract3(points[c] ?? first, pointA));
  const [d, volume] = farthest(points, (point) => Math.abs(dot3(normal, subtract3(point, pointA))));
  const isDegenerate = volume <= 1e-9 * Math.max(area * length, 1e-9);
  return isDegenerate ? undefined : [a, b, c, d];
}

const distance = (a: Vec3, b: Vec3) => Math.hypot(...subtract3(a, b));

function farthest(
  points: readonly Vec3[],
  measure: (point: Vec3) => number,
): [index: number, measure: number] {
  let best: [number, number] = [0, -1];
  points.forEach((point, index) => {
    const value = measure(point);
    if (value > best[1]) best = [index, value];
  });
  return best;
}

function tetrahedronFaces([a, b, c, d]: Tetrahedron, points: readonly Vec3[]): Triangle[] {
  const [pa, pb, pc, pd] = [a, b, c, d].map((index) => points[index] ?? origin);
  if (!pa || !pb || !pc || !pd) return [];
  const isTurned = dot3(cross3(subtract3(pb, pa), subtract3(pc, pa)), subtract3(pd, pa)) > 0;
  const [second, third] = isTurned ? [c, b] : [b, c];
  return [
    [a, second, third],
    [a, d, second],
    [second, d, third],
    [third, d, a],
  ];
}
