import { boxAt, boxOf, type Point } from '../../geometry.ts';
import { ink, tintedSurface } from '../../palette.ts';
import { type Content, circle, coordinates, path, rect } from '../../svgWriter.ts';
import type { TextBlock } from '../../text/runs.ts';
import { writeSvgText } from '../../text/svgText.ts';
import type { Commit } from './parse.ts';

export const DOT_RADIUS = 7;
const PILL_PADDING = 7;

export const pillWidth = ({ width }: TextBlock) => width + 2 * PILL_PADDING;

/** The name of a branch, or a tag. */
export const drawPill = (text: TextBlock, left: number, middle: number, colour: string): Content => [
  rect(boxAt(left, middle - text.height / 2 - 1, pillWidth(text), text.height + 2), {
    rx: 8,
    ...tintedSurface(colour),
  }),
  writeSvgText(text, left + PILL_PADDING, middle - text.height / 2),
];

export function drawDot(sort: Commit['sort'], at: Point, colour: string): Content {
  const hollow = { fill: ink.ground, stroke: colour, 'stroke-width': 2 };
  const dot = (radius: number) => circle(at, radius, { fill: colour, stroke: ink.ground });
  switch (sort) {
    case 'normal':
      return dot(DOT_RADIUS);
    case 'highlight':
      return rect(boxOf({ ...at, w: 16, h: 16 }), { rx: 3, fill: colour, stroke: ink.ground });
    case 'reverse':
      return [
        dot(DOT_RADIUS),
        path(coordinates`M${at.x - 3} ${at.y - 3}l6 6m0 -6l-6 6`, { stroke: ink.ground, 'stroke-width': 2 }),
      ];
    case 'merge':
      return [circle(at, DOT_RADIUS - 1, hollow), circle(at, 2.5, { fill: colour })];
    case 'cherry-pick':
      return [
        circle(at, DOT_RADIUS - 1, hollow),
        circle({ x: at.x - 2, y: at.y + 1 }, 1.6, { fill: colour }),
        circle({ x: at.x + 2, y: at.y + 1 }, 1.6, { fill: colour }),
      ];
  }
}

/** Draws a link along one lane, with a bend at its start for a new branch, or at its end for a merge. */
export function drawLink(
  from: Point,
  to: Point,
  {
    isUpright,
    isMerge,
    bend,
    colour,
  }: { isUpright: boolean; isMerge: boolean; bend: number; colour: string },
): Content {
  const turned = ({ x, y }: Point): Point => (isUpright ? { x: y, y: x } : { x, y });
  const [start, end] = [turned(from), turned(to)];
  const reach = Math.sign(end.x - start.x) * Math.min(bend, Math.abs(end.x - start.x));
  const [left, right] = isMerge ? [end.x - reach, end.x] : [start.x, start.x + reach];
  const middle = (left + right) / 2;
  const at = (x: number, y: number) => turned({ x, y });
  return path(
    start.y === end.y
      ? coordinates`M${from}L${to}`
      : coordinates`M${from}L${at(left, start.y)}C${at(middle, start.y)} ${at(middle, end.y)} ${at(right, end.y)}L${to}`,
    { fill: 'none', stroke: colour, 'stroke-width': 2.5 },
  );
}
