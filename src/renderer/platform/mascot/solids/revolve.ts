import { designHalf } from '../design/space.ts';
import { boundsOf, type Loop } from '../geometry/polygons.ts';
import { cross3, dot3, subtract3, type Vec2, type Vec3 } from '../geometry/vectors.ts';
import type { Mesh, MeshFace } from '../model.ts';
import { chordWidth } from './chordWidth.ts';

const axisRadius = 0.0001;
const meshSegments = 48;
const silhouetteSegments = 24;
const rowCount = 96;

const ringAround = (radius: number, y: number, count: number): Vec3[] =>
  Array.from({ length: count }, (_, k): Vec3 => {
    const angle = (k / count) * 2 * Math.PI;
    return [radius * Math.sin(angle), y, radius * Math.cos(angle)];
  });

/** A profile of distances from the upright axis, turned around it. */
export function revolveMesh(profile: readonly Vec2[]): Mesh {
  const widest = new Map<number, number>();
  for (const [radius, y] of profile) {
    if (radius > -1e-9) widest.set(y, Math.max(radius, widest.get(y) ?? 0));
  }
  const rows = [...widest].sort(([a], [b]) => b - a);

  const vertices: Vec3[] = [];
  const rings = rows.map(([y, radius]) => {
    const points: Vec3[] = radius <= axisRadius ? [[0, y, 0]] : ringAround(radius, y, meshSegments);
    const first = vertices.length;
    vertices.push(...points);
    return points.map((_, k) => first + k);
  });

  const faces: number[][] = [rings[0], rings.at(-1)].filter(
    (ring): ring is number[] => (ring?.length ?? 0) > 1,
  );
  for (const [row, upper] of rings.entries()) {
    const lower = rings[row + 1];
    if (lower) faces.push(...band(upper, lower));
  }
  const middle = meanOf(vertices);
  return { kind: 'mesh', vertices, faces: faces.map((corners) => facingOut(corners, vertices, middle)) };
}

function band(upper: readonly number[], lower: readonly number[]): number[][] {
  return Array.from({ length: Math.max(upper.length, lower.length) }, (_, k) => {
    const corner = (ring: readonly number[], index: number) => ring[index % ring.length] ?? 0;
    return [...new Set([corner(upper, k), corner(lower, k), corner(lower, k + 1), corner(upper, k + 1)])];
  }).filter((corners) => corners.length > 2);
}

function facingOut(corners: readonly number[], vertices: readonly Vec3[], middle: Vec3): MeshFace {
  const points = corners.map((corner) => vertices[corner] ?? middle);
  const [a = middle, b = middle, c = middle] = points;
  const normal = cross3(subtract3(b, a), subtract3(c, a));
  const isInward = dot3(normal, subtract3(meanOf(points), middle)) < 0;
  return { corners: isInward ? corners.toReversed() : corners, isBounding: true };
}

function meanOf(points: readonly Vec3[]): Vec3 {
  const sum = points.reduce<Vec3>(([sx, sy, sz], [x, y, z]) => [sx + x, sy + y, sz + z], [0, 0, 0]);
  return [sum[0] / points.length, sum[1] / points.length, sum[2] / points.length];
}

interface RevolveRow {
  y: number;
  radius: number;
}

/** Rows of a body of revolution from an outline in design space, closest together at its ends. */
function revolveRows(outline: Loop): RevolveRow[] {
  const { top, bottom } = boundsOf(outline);
  const height = bottom - top;
  const widthAt = chordWidth(outline);
  const radiusAt = (y: number) => Math.max(0, widthAt(y) / 2 / designHalf);
  const ends = [roundedEnd(top, 1, height, radiusAt), roundedEnd(bottom, -1, height, radiusAt)];
  return Array.from({ length: rowCount }, (_, k) => {
    const y = top + (height * (1 - Math.cos((k / (rowCount - 1)) * Math.PI))) / 2;
    const isEnd = k === 0 || k === rowCount - 1;
    const radius = Math.min(radiusAt(y), ...ends.map((limit) => limit(y)));
    return { y: -(y - designHalf) / designHalf, radius: radius < (isEnd ? 0.06 : axisRadius) ? 0 : radius };
  });
}

/** An outline cut into straight steps ends in a tiny flat; this rounds it off. */
function roundedEnd(end: number, direction: 1 | -1, height: number, radiusAt: (y: number) => number) {
  const endRadius = radiusAt(end);
  if (endRadius >= 0.06) return () => Infinity;
  let join = 0.02 * height;
  for (let k = 1; (k * height) / 512 <= 0.05 * height; k++) {
    const distance = (k * height) / 512;
    if (Math.abs(radiusAt(end + direction * distance) - endRadius) <= 0.0001) continue;
    join = distance;
    break;
  }
  const joinRadius = radiusAt(end + direction * join);
  return (y: number) => {
    const distance = (y - end) * direction;
    return distance > join ? Infinity : joinRadius * Math.sqrt(Math.max(0, distance) / join);
  };
}

/** The skin of the same body, ring by ring; a row on the axis is a single point. */
export const revolveRings = (outline: Loop): Vec3[][] =>
  revolveRows(outline).map(({ y, radius }) =>
    radius === 0 ? [[0, y, 0]] : ringAround(radius, y, silhouetteSegments),
  );
