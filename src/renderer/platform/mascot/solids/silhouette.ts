import { convexHull } from '../geometry/hull2d.ts';
import { centroidOf } from '../geometry/polygons.ts';
import type { Vec2, Vec3 } from '../geometry/vectors.ts';
import type { Ball } from '../model.ts';
import type { Projection } from './projection.ts';
import { type Skin, skinReaches } from './skin.ts';

/** What a body's outline is found from, in body units. */
export interface SilhouetteSource {
  samples: readonly Vec3[];
  /** The projected samples are the outline already, in order. */
  isLoop: boolean;
  balls: readonly Ball[];
  /** For a body with hollows in its outline. */
  skin: Skin | null;
}

const directionCount = 240;
const directions = Array.from({ length: directionCount }, (_, k): Vec2 => {
  const angle = (k / directionCount) * 2 * Math.PI;
  return [Math.cos(angle), Math.sin(angle)];
});

const isFinitePoint = (point: Vec2) => Number.isFinite(point[0]) && Number.isFinite(point[1]);

export function solidSilhouette(source: SilhouetteSource, projection: Projection): Vec2[] {
  if (source.skin) return skinSilhouette(source.skin, projection);
  const samples = source.samples.map(projection.project).filter(isFinitePoint);
  if (source.isLoop) return samples;
  if (source.balls.length === 0) return convexHull(samples);

  const circles = source.balls
    .map((ball) => ({ centre: projection.project(ball.center), radius: ball.radius * projection.radius }))
    .filter(({ centre, radius }) => isFinitePoint(centre) && radius > 0.000001);
  const start = circles.length > 0 ? centroidOf(circles.map(({ centre }) => centre)) : projection.origin;
  const reached = farthestExits(circles, start);
  if (samples.length > 0) return convexHull([...samples, ...reached]);
  if (reached.length >= 3) return reached;
  const rims = circles.flatMap(({ centre, radius }) => circlePoints(centre, radius));
  const hull = convexHull([...reached, ...rims]);
  return hull.length >= 3 ? hull : reached;
}

interface Circle {
  centre: Vec2;
  radius: number;
}

function farthestExits(circles: readonly Circle[], [sx, sy]: Vec2): Vec2[] {
  const exits: Vec2[] = [];
  for (const [dx, dy] of directions) {
    let farthest = 0;
    for (const { centre, radius } of circles) {
      const [vx, vy] = [centre[0] - sx, centre[1] - sy];
      const along = dx * vx + dy * vy;
      const squared = along * along - vx * vx - vy * vy + radius * radius;
      if (squared > 0) farthest = Math.max(farthest, along + Math.sqrt(squared));
    }
    if (farthest > 0) exits.push([sx + farthest * dx, sy + farthest * dy]);
  }
  return exits;
}

const circlePoints = ([x, y]: Vec2, radius: number): Vec2[] =>
  Array.from({ length: 48 }, (_, k): Vec2 => {
    const angle = (k / 48) * 2 * Math.PI;
    return [x + radius * Math.cos(angle), y + radius * Math.sin(angle)];
  });

function skinSilhouette(skin: Skin, { across, up, origin, radius }: Projection): Vec2[] {
  const reaches = skinReaches(skin, across, up, directions);
  return directions.map(([x, y], k): Vec2 => {
    const distance = radius * (reaches[k] ?? 0);
    return [origin[0] + distance * x, origin[1] - distance * y];
  });
}
