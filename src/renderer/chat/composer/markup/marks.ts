import { clamp } from '../../../../foundation/clamp.ts';
import type { Mark, Point, Rect } from '../../../client/answers/imageMarks.ts';

export interface Size {
  width: number;
  height: number;
}

export type NumberedMark = Exclude<Mark, { kind: 'stroke' }>;

/** The same on screen and in the image that is sent. */
export const ink = { strokeWidth: 4, strokeAlpha: 0.85, fillAlpha: 0.14, regionOpacity: 0.9, dashes: [6, 4] };

export const BADGE_PX = 22;

/** Fixed colours, since they end up in a picture. White numbers are legible on all of them. */
const HUES = ['#d92d20', '#1570ef', '#087443', '#9333ea', '#c4320a'] as const;

export const numberedMarksOf = (marks: readonly Mark[]): NumberedMark[] =>
  marks.filter((mark) => mark.kind !== 'stroke');

/** The pencil has one colour; each comment takes the next. */
export const hueOfNext = (kind: Mark['kind'], marks: readonly Mark[]): string =>
  (kind === 'stroke' ? undefined : HUES[(numberedMarksOf(marks).length + 1) % HUES.length]) ?? HUES[0];

export const scaleRect = ({ x, y, width, height }: Rect, size: Size): Rect => ({
  x: x * size.width,
  y: y * size.height,
  width: width * size.width,
  height: height * size.height,
});

/** The top left corner of a badge. Its lower left corner points at the mark, as far as the image has room. */
export function badgeCornerOf(mark: NumberedMark, size: Size, side: number): Point {
  const { x, y } = mark.kind === 'pin' ? mark.point : mark.rect;
  return {
    x: clamp(x * size.width, 0, Math.max(0, size.width - side)),
    y: clamp(y * size.height - side, 0, Math.max(0, size.height - side)),
  };
}

/** Curves through the midpoints smooth the corners of a pointer's trail. */
export function strokePathOf(points: readonly Point[], { width, height }: Size): string {
  const at = ({ x, y }: Point) => `${Number((x * width).toFixed(2))} ${Number((y * height).toFixed(2))}`;
  const [first, last] = [points[0], points.at(-1)];
  if (!first || !last) return '';
  const curves = points.slice(1, -1).map((point, index) => {
    const next = points[index + 2] ?? last;
    return `Q ${at(point)} ${at({ x: (point.x + next.x) / 2, y: (point.y + next.y) / 2 })}`;
  });
  return [`M ${at(first)}`, ...curves, `L ${at(last)}`].join(' ');
}
