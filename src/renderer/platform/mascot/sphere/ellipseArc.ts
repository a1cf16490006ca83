/*
 * Writes a stretch of an ellipse, given by two arbitrary spanning vectors, as SVG arc commands.
 * The vectors are first turned into the ellipse's main axes, which supply the radii and lean,
 * while the points themselves still come from the original `a` and `b`.
 */
import type { Vec2 } from '../geometry/vectors.ts';
import { rounded, short } from '../svg/numbers.ts';
import { type BallPlace, pointText } from './segments.ts';

/** The points center + a·cos θ + b·sin θ, for θ from `from` to `to`. */
export interface EllipseArc {
  center: Vec2;
  a: Vec2;
  b: Vec2;
  from: number;
  to: number;
}

/** Each piece stays well below half a turn: the path names the shorter way round. */
const largestPiece = (2 * Math.PI) / 3;

export function ellipseArcPath({ center, a, b, from, to }: EllipseArc, place: BallPlace): string {
  const [ax, ay] = a;
  const [bx, by] = b;
  // At this angle the point is farthest from the centre, so `u` and `v` come out perpendicular.
  const main = Math.atan2(2 * (ax * bx + ay * by), ax * ax + ay * ay - bx * bx - by * by) / 2;
  const [cos, sin] = [Math.cos(main), Math.sin(main)];
  const u: Vec2 = [ax * cos + bx * sin, ay * cos + by * sin];
  const v: Vec2 = [bx * cos - ax * sin, by * cos - ay * sin];
  const size = place.radius;
  const radii = `${short(Math.hypot(...u) * Math.abs(size))} ${short(Math.hypot(...v) * Math.abs(size))}`;
  // The vertical part is negated because SVG measures the lean with y pointing down.
  const lean = rounded((Math.atan2(-u[1] * size, u[0] * size) * 180) / Math.PI, 3);
  const sweepFlag = ax * by - ay * bx > 0 ? 0 : 1;

  const at = (angle: number) =>
    pointText(place, [
      center[0] + ax * Math.cos(angle) + bx * Math.sin(angle),
      center[1] + ay * Math.cos(angle) + by * Math.sin(angle),
    ]);
  // Half a turn gives ceil(1.5) = 2 pieces. If `to` is not above `from`, the path holds just its
  // starting point.
  const count = Math.ceil((to - from) / largestPiece);
  let d = `M${at(from)}`;
  for (let k = 1; k <= count; k++)
    d += `A${radii} ${lean} 0 ${sweepFlag} ${at(from + ((to - from) * k) / count)}`;
  return d;
}
