import type { Vec2 } from './geometry/vectors.ts';
import { SvgPathBuilder } from './svg/pathBuilder.ts';

interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
  radius: number;
}

/** Runs from an anchor across the glyph. */
interface Fade {
  anchor: Vec2;
  colors: readonly [from: string, to: string];
}

export type BadgeShape =
  | ({ kind: 'rect'; fill: string } & Box)
  | ({ kind: 'rect'; stroke: string; strokeWidth: number } & Box)
  | { kind: 'path'; d: string; fillRule: 'evenodd'; fade: Fade };

const paints = {
  fill: 'var(--mivren-bg-elevated)',
  border: 'var(--mivren-stroke-secondary)',
  fade: ['var(--mivren-text-secondary)', 'var(--mivren-text-primary)'],
} as const;

const center = 9;
const radius = 3.8;
const gap = 0.64;

/** A small globe on a badge, in a drawing of 18 by 18. */
export const globeBadgeGlyph = (): readonly BadgeShape[] => [
  { kind: 'rect', x: 2.5, y: 2.5, width: 13, height: 13, radius: 2.5, fill: paints.fill },
  {
    kind: 'rect',
    x: 2.75,
    y: 2.75,
    width: 12.5,
    height: 12.5,
    radius: 2.25,
    stroke: paints.border,
    strokeWidth: 0.5,
  },
  {
    kind: 'path',
    d: [1, -1].flatMap((half) => [radius, 2.1, 2.1 - gap].map((width) => halfEllipse(width, half))).join(''),
    fillRule: 'evenodd',
    fade: { anchor: [3.63623, 13.1228], colors: paints.fade },
  },
];

/** The part of an ellipse around the middle that lies on one side of the equator's gap. */
function halfEllipse(width: number, half: number): string {
  const start = half * Math.asin(gap / 2 / radius);
  const end = half * Math.PI - start;
  return new SvgPathBuilder()
    .move(center + width * Math.cos(start), center + radius * Math.sin(start))
    .arc(center, center, width, radius, start, end)
    .close();
}
