import { shortTurn, type Vec2 } from '../geometry/vectors.ts';
import type { Segment } from '../model.ts';
import { short } from '../svg/numbers.ts';
import { SvgPathBuilder } from '../svg/pathBuilder.ts';

/** A closed outline of pieces in ball units. */
export type SegmentLoop = readonly Segment[];

/** Where the ball stands in a drawing: its centre and its radius, in pixels. A negative radius turns it over. */
export interface BallPlace {
  x: number;
  y: number;
  radius: number;
}

const placedPoint = ({ x, y, radius }: BallPlace, [u, v]: Vec2): Vec2 => [x + u * radius, y - v * radius];

export const pointText = (place: BallPlace, point: Vec2) => placedPoint(place, point).map(short).join(' ');

export const angleOf = ([x, y]: Vec2) => Math.atan2(y, x);

/** Both halves of an ellipse, counter-clockwise from its right end or the other way round. */
export function wholeEllipse([rx, ry]: Vec2, direction: 1 | -1 = 1): SegmentLoop {
  const half = direction * Math.PI;
  return [
    { kind: 'arc', to: [-rx, 0], radii: [rx, ry], sweep: half },
    { kind: 'arc', to: [rx, 0], radii: [rx, ry], sweep: half },
  ];
}

export const isRimArc = (segment: Segment, [rx, ry]: Vec2) =>
  segment.kind === 'arc' && segment.radii[0] === rx && segment.radii[1] === ry;

export const isSamePoint = ([ax, ay]: Vec2, [bx, by]: Vec2) => Math.abs(ax - bx) + Math.abs(ay - by) < 1e-9;

export function segmentPath(loop: SegmentLoop, place: BallPlace): string {
  const last = loop.at(-1);
  if (!last) return '';
  const path = new SvgPathBuilder().move(...placedPoint(place, last.to));
  let from = last.to;
  for (const segment of loop) {
    if (segment.kind === 'line') path.line(...placedPoint(place, segment.to));
    else arcPath(path, from, segment, place);
    from = segment.to;
  }
  return path.close();
}

function arcPath(
  path: SvgPathBuilder,
  from: Vec2,
  { to, radii, sweep }: Segment & { kind: 'arc' },
  place: BallPlace,
): void {
  const [rx, ry] = radii;
  // An ellipse's own angles differ from those seen from its centre, but never by a whole turn.
  const start = Math.atan2(from[1] / ry, from[0] / rx);
  const end = Math.atan2(to[1] / ry, to[0] / rx);
  const own = sweep + shortTurn(start + sweep, end);
  path.arc(place.x, place.y, rx * place.radius, -ry * place.radius, start, start + own);
}
