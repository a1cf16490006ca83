import { boxOf, cornersOf, type Point } from '../geometry.ts';
import type { Content } from '../svgWriter.ts';

/** A node as it is drawn, around the origin. */
export interface Figure {
  w: number;
  h: number;
  /** Where edges end, unless that is its rectangle. */
  outline?: readonly Point[] | undefined;
  content: Content;
}

export const outlineAt = ({ w, h, outline }: Omit<Figure, 'content'>, centre: Point): Point[] =>
  outline?.map(({ x, y }) => ({ x: x + centre.x, y: y + centre.y })) ??
  cornersOf(boxOf({ x: centre.x, y: centre.y, w, h }));
