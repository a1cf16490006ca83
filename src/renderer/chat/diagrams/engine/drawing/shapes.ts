import { boxOf, ORIGIN, onCircle, type Point } from '../geometry.ts';
import { ink, noteSurface, plainSurface, tintedSurface } from '../palette.ts';
import { type AuthorStyle, shapeAttributes, textColourOf } from '../styles/authorStyles.ts';
import {
  type Attributes,
  type Content,
  circle,
  coordinates,
  element,
  path,
  polygon,
  rect,
} from '../svgWriter.ts';
import type { TextBlock } from '../text/runs.ts';
import { writeLabel } from '../text/svgText.ts';
import type { Figure } from './figure.ts';

interface Shape {
  /** From the size of the text. */
  size(width: number, height: number): [w: number, h: number];
  /** From half the width and half the height. */
  draw(x: number, y: number): Pick<Figure, 'content' | 'outline'>;
  surface?: Attributes;
  /** Moves the text down; null for a shape without one. */
  textOffset?: number | null;
}

const padded =
  (extraW = 0, extraH = 0): Shape['size'] =>
  (width, height) => [Math.max(44, width + 28) + extraW, height + 18 + extraH];
const round =
  (margin: number): Shape['size'] =>
  (width, height) => [Math.hypot(width, height) + margin, Math.hypot(width, height) + margin];
const square =
  (side: number): Shape['size'] =>
  () => [side, side];

const box = (x: number, y: number, rx: number) => rect(boxOf({ ...ORIGIN, w: 2 * x, h: 2 * y }), { rx });
const disc = (radius: number, inner?: Content) => ({
  content: [circle(ORIGIN, radius), inner],
  outline: Array.from({ length: 24 }, (_, index) => onCircle(radius, index / 24)),
});
function corners(...pairs: [number, number][]) {
  const outline: Point[] = pairs.map(([x, y]) => ({ x, y }));
  return { content: polygon(outline), outline };
}
const rhombus: Shape['draw'] = (x, y) => corners([0, -y], [x, 0], [0, y], [-x, 0]);
/** How far each corner is moved inwards, clockwise from the top left. */
const slanted = (a: number, b: number, c: number, d: number): Shape => ({
  size: padded(16),
  draw: (x, y) => corners([a - x, -y], [x - b, -y], [x - c, y], [d - x, y]),
});
/** A wide arrow, given by its corners when it points right or down. */
const arrow = (isVertical: boolean, hasHeadAtStart: boolean, hasHeadAtEnd: boolean): Shape => ({
  size: padded(8, 12),
  draw(x, y) {
    const [along, across] = isVertical ? [y, x] : [x, y];
    const [neck, shaft] = [along - 14, across * 0.6];
    const end = (hasHead: boolean): [number, number][] =>
      hasHead
        ? [
            [neck, -shaft],
            [neck, -across],
            [along, 0],
            [neck, across],
            [neck, shaft],
          ]
        : [
            [along, -shaft],
            [along, shaft],
          ];
    const pairs = [...end(hasHeadAtEnd), ...end(hasHeadAtStart).map(([a, b]): [number, number] => [-a, -b])];
    return corners(...pairs.map(([a, b]): [number, number] => (isVertical ? [b, a] : [a, b])));
  },
});
const mark = { surface: { fill: ink.muted, stroke: 'none' }, textOffset: null };
const accented = tintedSurface(ink.accent);

const shapes = {
  box: { size: padded(), draw: (x, y) => ({ content: box(x, y, 6) }) },
  rounded: { size: padded(), draw: (x, y) => ({ content: box(x, y, 12) }) },
  stadium: {
    size: padded(8),
    draw: (x, y) => ({
      content: box(x, y, Math.min(x, y)),
      outline: disc(Math.min(x, y)).outline.map((point, index) => ({
        ...point,
        x: point.x + Math.max(0, x - y) * (index < 12 ? 1 : -1),
      })),
    }),
  },
  subroutine: {
    size: padded(12),
    draw: (x, y) => ({
      content: [box(x, y, 4), path(coordinates`M${7 - x} ${-y}V${y}M${x - 7} ${-y}V${y}`)],
    }),
  },
  cylinder: {
    size: padded(0, 14),
    textOffset: 4,
    draw: (x, y) => ({
      content: [
        path(coordinates`M${-x} ${6 - y}A${x} 6 0 0 1 ${x} ${6 - y}V${y - 6}A${x} 6 0 0 1 ${-x} ${y - 6}Z`),
        path(coordinates`M${-x} ${6 - y}A${x} 6 0 0 0 ${x} ${6 - y}`, { fill: 'none' }),
      ],
    }),
  },
  document: {
    size: padded(0, 6),
    textOffset: -2,
    draw: (x, y) => ({
      content: path(coordinates`M${-x} ${-y}H${x}V${y - 4}Q${x / 2} ${y - 12} 0 ${y - 4}T${-x} ${y - 4}Z`),
    }),
  },
  circle: { size: round(18), draw: (x) => disc(x) },
  doubleCircle: { size: round(26), draw: (x) => disc(x, circle(ORIGIN, x - 4)) },
  diamond: {
    size: (width, height) => [width + height * 1.8 + 28, (width + height * 1.8 + 28) / 1.8],
    draw: rhombus,
    surface: accented,
  },
  hexagon: {
    size: padded(14),
    draw: (x, y) => corners([12 - x, -y], [x - 12, -y], [x, 0], [x - 12, y], [12 - x, y], [-x, 0]),
  },
  flag: { size: padded(12), draw: (x, y) => corners([-x, -y], [x, -y], [x, y], [-x, y], [10 - x, 0]) },
  leanRight: slanted(12, 0, 12, 0),
  leanLeft: slanted(0, 12, 0, 12),
  trapezoid: slanted(12, 12, 0, 0),
  invertedTrapezoid: slanted(0, 0, 12, 12),
  text: { size: padded(-12), draw: () => ({ content: null }) },
  note: { size: padded(-6, -4), draw: (x, y) => ({ content: box(x, y, 4) }), surface: noteSurface },
  start: { ...mark, size: square(14), draw: (x) => disc(x) },
  stop: {
    size: square(18),
    textOffset: null,
    surface: { fill: ink.ground, stroke: ink.muted },
    draw: (x) => disc(x, circle(ORIGIN, 5, { fill: ink.muted })),
  },
  choice: { size: square(26), textOffset: null, surface: accented, draw: rhombus },
  bar: { ...mark, size: () => [70, 6], draw: (x, y) => ({ content: box(x, y, 3) }) },
  uprightBar: { ...mark, size: () => [6, 70], draw: (x, y) => ({ content: box(x, y, 3) }) },
  arrowRight: arrow(false, false, true),
  arrowLeft: arrow(false, true, false),
  arrowX: arrow(false, true, true),
  arrowDown: arrow(true, false, true),
  arrowUp: arrow(true, true, false),
  arrowY: arrow(true, true, true),
} satisfies Record<string, Shape>;

export type ShapeName = keyof typeof shapes;

/** As large as its text needs, unless a size is given. */
export function shapeFigure(
  name: ShapeName,
  label: TextBlock,
  style: AuthorStyle = {},
  size?: { w: number; h: number },
): Figure {
  const { size: sizeFor, draw, surface = plainSurface, textOffset = 0 }: Shape = shapes[name];
  const [w, h] = size ? [size.w, size.h] : sizeFor(label.width, label.height);
  const { content, outline } = draw(w / 2, h / 2);
  return {
    w,
    h,
    outline,
    content: [
      element('g', { class: 'trelk-node', ...surface, ...shapeAttributes(style) }, content),
      textOffset !== null && writeLabel(label, { x: 0, y: textOffset }, { fill: textColourOf(style) }),
    ],
  };
}
