import { type Point, step } from '../geometry.ts';
import { ink } from '../palette.ts';
import { circle, coordinates, joinMarkup, lineThrough, type Markup, path, polygon } from '../svgWriter.ts';

export const MARKER_CLASS = 'trelk-marker';

/** What can stand at the end of an edge, and how far before the tip the line must stop for it. */
export const markerLengths = {
  none: 0,
  arrow_point: 7,
  arrow_circle: 4,
  arrow_cross: 4,
  open_arrow: 1,
  triangle: 0,
  diamond: 0,
  hollow_diamond: 0,
  ring: 0,
  crossed_ring: 0,
  one: 0,
  zero_or_one: 0,
  one_or_more: 0,
  zero_or_more: 0,
};
export type MarkerKind = keyof typeof markerLengths;

/** The direction is the one in which the edge arrives. */
export function drawMarker(
  kind: MarkerKind,
  tip: Point,
  direction: Point,
  fill: string,
  stroke = 'none',
): Markup {
  const at = (back: number, aside = 0) => step(tip, direction, -back, aside);
  const solid = { class: MARKER_CLASS, fill, stroke };
  const hollow = { class: MARKER_CLASS, fill: ink.ground };
  const strokes = (...lines: string[]) => path(lines.join(''), { class: MARKER_CLASS });
  const bar = (back: number) => lineThrough(at(back, -5), at(back, 5));
  const foot = coordinates`M${at(0, -6)}L${at(10)}L${at(0, 6)}`;
  const diamond = [tip, at(7, 4.5), at(14), at(7, -4.5)];

  switch (kind) {
    case 'none':
      return joinMarkup();
    case 'arrow_point':
      return polygon([tip, at(8, 3.36), at(8, -3.36)], solid);
    case 'arrow_circle':
      return circle(at(4), 3.5, solid);
    case 'arrow_cross':
      return strokes(lineThrough(at(7.5, -3.5), at(0.5, 3.5)), lineThrough(at(7.5, 3.5), at(0.5, -3.5)));
    case 'open_arrow':
      return strokes(lineThrough(at(8, 4), at(1), at(8, -4)));
    case 'triangle':
      return polygon([tip, at(11, 6), at(11, -6)], hollow);
    case 'diamond':
      return polygon(diamond, solid);
    case 'hollow_diamond':
      return polygon(diamond, hollow);
    case 'ring':
      return circle(at(5), 5, hollow);
    case 'crossed_ring':
      return joinMarkup(circle(at(5), 5, hollow), strokes(bar(5), lineThrough(tip, at(10))));
    case 'one':
      return strokes(bar(6), bar(10));
    case 'zero_or_one':
      return joinMarkup(strokes(bar(6)), circle(at(14), 3.5, hollow));
    case 'one_or_more':
      return strokes(foot, bar(12));
    case 'zero_or_more':
      return joinMarkup(strokes(foot), circle(at(14), 3.5, hollow));
  }
}
