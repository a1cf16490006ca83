import type { Loop } from '../geometry/polygons.ts';
import { mix, type Vec2 } from '../geometry/vectors.ts';
import { loopPath } from '../svg/numbers.ts';
import { SvgPathBuilder } from '../svg/pathBuilder.ts';
import { designHalf, toDesign } from './space.ts';

/** Corners in body units, each with its own softness or the common one. */
type Corner = readonly [x: number, y: number, radius?: number];

/** A polygon with soft corners. `radius` is how far before a corner the outline starts to bend. */
export function softPolygon(radius: number, corners: readonly Corner[]): string {
  const path = new SvgPathBuilder();
  const at = (index: number): Vec2 => {
    const [x = 0, y = 0] = corners.at(index % corners.length) ?? [];
    return toDesign([x, y]);
  };
  corners.forEach(([, , own], index) => {
    path.corner(at(index - 1), at(index), at(index + 1), (own ?? radius) * designHalf);
  });
  return path.close();
}

/** How far a curve's handles reach to make a quarter circle. */
export const circlePull = 0.5523;

/** Four bends between the middles of the sides: 0.55 gives an ellipse, more a box. */
export function softBox(halfWidth: number, halfHeight: number, fullness: number): string {
  const [w, h] = [halfWidth, halfHeight];
  const [x, y] = [w * fullness, h * fullness];
  return curves(
    [w, 0],
    [
      [w, y, x, h, 0, h],
      [-x, h, -w, y, -w, 0],
      [-w, -y, -x, -h, 0, -h],
      [x, -h, w, -y, w, 0],
    ],
  );
}

/** A box with round ends above and below. */
export function stadium(halfWidth: number, halfHeight: number): string {
  const [w, h, straight] = [halfWidth, halfHeight, halfHeight - halfWidth];
  const [x, y] = [w * circlePull, straight + w * circlePull];
  return curves(
    [w, straight],
    [
      [w, y, x, h, 0, h],
      [-x, h, -w, y, -w, straight],
      [-w, straight / 2, -w, -straight / 2, -w, -straight],
      [-w, -y, -x, -h, 0, -h],
      [x, -h, w, -y, w, -straight],
      [w, -straight / 2, w, straight / 2, w, straight],
    ],
  );
}

/** A lens between two tips, leaning to the right. The larger `round` is, the sharper its tips. */
export function lens(halfWidth: number, halfLength: number, round: number): string {
  const radius = (halfLength ** 2 / halfWidth + halfWidth) / 2;
  const offset = radius - halfWidth;
  const exit = (across: number) => {
    const along = -across * offset;
    return along + Math.sqrt(along * along + halfLength * halfLength);
  };
  return polarOutline((angle) => {
    const across = Math.sin(angle - Math.PI / 4);
    return -Math.log(Math.exp(-round * exit(across)) + Math.exp(-round * exit(-across))) / round;
  });
}

type Curve = readonly [x1: number, y1: number, x2: number, y2: number, x: number, y: number];

/** Joined curves in body units, y up. */
export function curves(start: Vec2, pieces: readonly Curve[]): string {
  const path = new SvgPathBuilder().move(...toDesign(start));
  for (const [x1, y1, x2, y2, x, y] of pieces) {
    path.curve(...toDesign([x1, y1]), ...toDesign([x2, y2]), ...toDesign([x, y]));
  }
  return path.close();
}

/** An outline given by its radius in each direction, counter-clockwise from the right. */
export function polarOutline(radiusAt: (angle: number) => number, count = 180): string {
  const loop = Array.from({ length: count }, (_, k): Vec2 => {
    const angle = (k / count) * 2 * Math.PI;
    const radius = radiusAt(angle);
    return toDesign([radius * Math.cos(angle), radius * Math.sin(angle)]);
  });
  return loopPath(loop);
}

/**
 * An outline seen from its middle, with its creases softened over `softness` points on each side. Its farthest point
 * lies at a distance of 1; `filling` brings the rest nearer to that.
 */
export function softened(loop: Loop, softness: number, filling = 0): string {
  const radii = loop.map(([x, y]) => Math.hypot(x, y));
  const soft = radii.map((_, index) => {
    let [sum, weights] = [0, 0];
    for (let step = -softness; step <= softness; step++) {
      const weight = 1 + Math.cos((step / (softness + 1)) * Math.PI);
      sum += weight * (radii.at((index + step) % radii.length) ?? 0);
      weights += weight;
    }
    return sum / weights;
  });
  const most = Math.max(...soft);
  return loopPath(
    loop.map(([x, y], index) => {
      const radius = mix((soft[index] ?? 0) / most, 1, filling);
      const scale = radius / (radii[index] ?? 1);
      return toDesign([x * scale, y * scale]);
    }),
  );
}
