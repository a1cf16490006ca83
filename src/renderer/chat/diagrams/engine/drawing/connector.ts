import { between, type Point, pairsOf, step, unitVector } from '../geometry.ts';
import { ink } from '../palette.ts';
import type { AuthorStyle } from '../styles/authorStyles.ts';
import { coordinates, element, lineThrough, type Markup } from '../svgWriter.ts';
import { drawMarker, type MarkerKind, markerLengths } from './markers.ts';
import { drawStyledEdge, EDGE_WIDTH_OFFSET } from './styledEdge.ts';

export interface ConnectorLook {
  line?: 'solid' | 'dotted' | 'thick' | 'invisible';
  start?: MarkerKind;
  end?: MarkerKind;
  style?: AuthorStyle;
}

export interface Tip {
  point: Point;
  /** Towards the node. */
  direction: Point;
}

export interface Course {
  d: string;
  start: Tip;
  end: Tip;
}

/** A smooth line along the points, which stops short of its markers. */
export function courseAlong(
  points: readonly Point[],
  { start = 'none', end = 'none' }: ConnectorLook,
): Course {
  const tipOf = ([point = { x: 0, y: 0 }, next = point]: readonly Point[]): Tip => ({
    point,
    direction: unitVector(next, point),
  });
  const tips = { start: tipOf(points), end: tipOf(points.toReversed()) };
  const from = step(tips.start.point, tips.start.direction, -markerLengths[start]);
  const to = step(tips.end.point, tips.end.direction, -markerLengths[end]);
  const legs = pairsOf([from, ...points.slice(1, -1), to]);
  const bends = pairsOf(legs).map(
    ([[before, corner], [, after]]) =>
      coordinates`L${between(before, corner, 0.5)}Q${corner} ${between(corner, after, 0.5)}`,
  );
  return { ...tips, d: lineThrough(from) + bends.join('') + coordinates`L${to}` };
}

/** An edge with its markers. */
export function drawConnector(
  course: Course,
  { line = 'solid', start = 'none', end = 'none', style = {} }: ConnectorLook,
): Markup | false {
  if (line === 'invisible') return false;
  const colour = style.stroke ?? ink.line;
  const dashes = style['stroke-dasharray'] ?? (line === 'dotted' ? '4 4' : undefined);
  const markers = element(
    'g',
    { 'stroke-dasharray': dashes && 'none' },
    drawMarker(start, course.start.point, course.start.direction, colour),
    drawMarker(end, course.end.point, course.end.direction, colour),
  );
  return element(
    'g',
    {
      class: 'trelk-edge',
      fill: 'none',
      stroke: colour,
      'stroke-width': 1 + EDGE_WIDTH_OFFSET,
      'stroke-dasharray': dashes,
    },
    drawStyledEdge(course.d, markers, style, line === 'thick'),
  );
}
