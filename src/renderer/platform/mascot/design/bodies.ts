import type { BodyKey } from '../model.ts';
import { bowOutline, fourLobedOutline, sixLobedOutline } from './lobes.ts';
import {
  circlePull,
  curves,
  lens,
  polarOutline,
  softBox,
  softened,
  softPolygon,
  stadium,
} from './outlines.ts';

/** How a flat outline becomes a solid. */
export type SolidSpec =
  | { kind: 'extrusion'; halfDepth: number; bevel: number }
  | { kind: 'revolve' }
  | { kind: 'roundedSlab'; halfDepth: number; edge: number }
  | { kind: 'pill'; axis: 'x' | 'y' }
  | { kind: 'crystal' }
  | { kind: 'loft'; depth: number }
  | { kind: 'inscribedBalls' };

export type Silhouette =
  | { kind: 'sphere' }
  | { kind: 'radial' }
  /** A body that looks the same again after turning by `yawPeriod` degrees. */
  | { kind: 'solid'; solid: SolidSpec; yawPeriod?: number };

export interface Body {
  /**
   * The flat outline, in design space. Some are computed only when needed: that is costly, and most pages show few
   * bodies.
   */
  outline: string | (() => string);
  silhouette: Silhouette;
  /** Where the eyes sit above the middle, and their size beside those of the ball. */
  face: { lift: number; scale: number };
}

const solid = (spec: SolidSpec, outline: Body['outline'], lift = 0, scale = 1, yawPeriod?: number): Body => ({
  outline,
  silhouette: { kind: 'solid', solid: spec, ...(yawPeriod === undefined ? {} : { yawPeriod }) },
  face: { lift, scale },
});

const slab = (halfDepth: number, edge: number): SolidSpec => ({ kind: 'roundedSlab', halfDepth, edge });
const extrusion = (halfDepth: number, bevel: number): SolidSpec => ({ kind: 'extrusion', halfDepth, bevel });
const loft = (depth: number): SolidSpec => ({ kind: 'loft', depth });
const revolve: SolidSpec = { kind: 'revolve' };

const circle = softBox(1, 1, circlePull);
const halfTurn = 180;
/** A body of revolution never changes as it turns. */
const always = 1 / 64;

const hexagon = polygonAround(6, 0.97);

function polygonAround(count: number, radius: number): [number, number][] {
  return Array.from({ length: count }, (_, k) => {
    const angle = Math.PI / 2 + (k / count) * 2 * Math.PI;
    return [radius * Math.cos(angle), radius * Math.sin(angle)];
  });
}

/** Every body. Tune a Bot's looks here: no formula elsewhere knows a shape by name. */
export const bodies: Readonly<Record<BodyKey, Body>> = {
  blob: { outline: circle, silhouette: { kind: 'sphere' }, face: { lift: 0, scale: 1 } },
  pebble: solid(slab(0.62, 0.5), softBox(1, 0.87, 0.74), 0, 1, halfTurn),
  bean: solid({ kind: 'pill', axis: 'x' }, () => softened(bowOutline(), 2), 0.04, 0.95, halfTurn),
  egg: solid(
    revolve,
    curves(
      [0, 1],
      [
        [0.48, 1, 0.82, 0.28, 0.82, -0.2],
        [0.82, -0.68, 0.46, -1, 0, -1],
        [-0.46, -1, -0.82, -0.68, -0.82, -0.2],
        [-0.82, 0.28, -0.48, 1, 0, 1],
      ],
    ),
    -0.12,
    1,
    always,
  ),
  squircle: solid(slab(0.66, 0.5), softBox(0.93, 0.93, 0.88), 0, 1, halfTurn),
  tablet: solid(slab(0.4, 0.3), softPolygon(0.55, box(1, 0.72)), 0, 1, halfTurn),
  capsule: solid({ kind: 'pill', axis: 'y' }, stadium(0.7, 1), 0.02, 1, always),
  cylinder: solid(revolve, softPolygon(0.26, box(0.74, 0.97)), 0, 1, always),
  hex: solid(extrusion(0.5, 0.22), softPolygon(0.24, hexagon), 0, 1, halfTurn),
  gem: solid(
    extrusion(0.46, 0.24),
    softPolygon(0.22, [
      [0.56, 0.84],
      [1, 0.28],
      [0, -0.98, 0.3],
      [-1, 0.28],
      [-0.56, 0.84],
    ]),
    0.16,
    0.95,
    halfTurn,
  ),
  crystal: solid(
    { kind: 'crystal' },
    softPolygon(0.14, [
      [0, 0.97],
      [-0.62, 0.47],
      [-0.62, -0.47],
      [0, -0.97],
      [0.62, -0.47],
      [0.62, 0.47],
    ]),
    0,
    0.76,
    60,
  ),
  wedge: solid(
    extrusion(0.5, 0.22),
    softPolygon(0.44, [
      [0, 1.16],
      [-1.14, -0.86],
      [1.14, -0.86],
    ]),
    -0.26,
    0.95,
    halfTurn,
  ),
  shield: solid(
    extrusion(0.42, 0.22),
    curves(
      [0, 0.95],
      [
        [0.3, 0.95, 0.84, 0.86, 0.84, 0.5],
        [0.84, -0.1, 0.76, -0.62, 0.14, -0.94],
        [0.05, -0.99, -0.05, -0.99, -0.14, -0.94],
        [-0.76, -0.62, -0.84, -0.1, -0.84, 0.5],
        [-0.84, 0.86, -0.3, 0.95, 0, 0.95],
      ],
    ),
    0.12,
    1,
    halfTurn,
  ),
  dome: solid(
    revolve,
    curves(
      [0, 0.96],
      [
        [0.58, 0.96, 0.91, 0.46, 0.93, -0.22],
        [0.95, -0.74, 0.62, -0.94, 0, -0.94],
        [-0.62, -0.94, -0.95, -0.74, -0.93, -0.22],
        [-0.91, 0.46, -0.58, 0.96, 0, 0.96],
      ],
    ),
    -0.14,
    1,
    always,
  ),
  arch: solid(
    extrusion(0.5, 0.24),
    curves(
      [0, 0.96],
      [
        [0.5, 0.96, 0.82, 0.62, 0.82, 0.14],
        [0.82, -0.1, 0.82, -0.4, 0.82, -0.6],
        [0.82, -0.84, 0.74, -0.92, 0.5, -0.92],
        [0.2, -0.92, -0.2, -0.92, -0.5, -0.92],
        [-0.74, -0.92, -0.82, -0.84, -0.82, -0.6],
        [-0.82, -0.4, -0.82, -0.1, -0.82, 0.14],
        [-0.82, 0.62, -0.5, 0.96, 0, 0.96],
      ],
    ),
    0,
    1,
    halfTurn,
  ),
  cloud: solid(
    { kind: 'inscribedBalls' },
    curves(
      [0.04, 0.8],
      [
        [0.34, 0.8, 0.58, 0.6, 0.66, 0.28],
        [0.88, 0.22, 1, 0.02, 1, -0.2],
        [1, -0.52, 0.78, -0.74, 0.48, -0.74],
        [0.2, -0.74, -0.2, -0.74, -0.48, -0.74],
        [-0.8, -0.74, -1, -0.52, -1, -0.24],
        [-1, 0.02, -0.82, 0.2, -0.58, 0.24],
        [-0.54, 0.56, -0.28, 0.8, 0.04, 0.8],
      ],
    ),
    -0.2,
    0.95,
    halfTurn,
  ),
  teardrop: solid(
    revolve,
    curves(
      [0, 1],
      [
        [0.14, 1, 0.2, 0.82, 0.32, 0.6],
        [0.5, 0.3, 0.84, 0.1, 0.84, -0.28],
        [0.84, -0.68, 0.5, -0.98, 0, -0.98],
        [-0.5, -0.98, -0.84, -0.68, -0.84, -0.28],
        [-0.84, 0.1, -0.5, 0.3, -0.32, 0.6],
        [-0.2, 0.82, -0.14, 1, 0, 1],
      ],
    ),
    -0.24,
    0.95,
    always,
  ),
  leaf: solid(loft(0.5), () => lens(0.76, 1.2, 14), 0, 0.95, halfTurn),
  square: solid(extrusion(0.55, 0.24), softPolygon(0.34, box(0.87, 0.87)), 0, 1, halfTurn),
  sparkle: solid(
    loft(0.6),
    polarOutline((angle) => 0.82 + 0.155 * Math.cos(4 * angle) + 0.025 * Math.cos(8 * angle)),
    0,
    0.9,
    halfTurn,
  ),
  clover: solid(loft(0.6), () => softened(fourLobedOutline(), 10, 0.1), 0, 1, halfTurn),
  flower: solid(loft(0.6), () => softened(sixLobedOutline(), 5, 0.35), 0, 1, halfTurn),
  heart: solid(
    loft(0.55),
    curves(
      [0, 0.6],
      [
        [0.2, 0.86, 0.42, 0.9, 0.56, 0.88],
        [0.86, 0.84, 1, 0.58, 0.98, 0.28],
        [0.95, -0.2, 0.42, -0.62, 0.14, -0.84],
        [0.05, -0.91, -0.05, -0.91, -0.14, -0.84],
        [-0.42, -0.62, -0.95, -0.2, -0.98, 0.28],
        [-1, 0.58, -0.86, 0.84, -0.56, 0.88],
        [-0.42, 0.9, -0.2, 0.86, 0, 0.6],
      ],
    ),
    0.12,
    0.95,
    halfTurn,
  ),
  house: solid(
    extrusion(0.55, 0.22),
    softPolygon(0.26, [
      [0, 1.06, 0.34],
      [-0.98, 0.28, 0.2],
      [-0.82, -0.88],
      [0.82, -0.88],
      [0.98, 0.28, 0.2],
    ]),
    -0.12,
    1,
    halfTurn,
  ),
  star: solid(
    loft(0.55),
    polarOutline((angle) => 0.885 + 0.115 * Math.cos(5 * (angle - Math.PI / 2))),
    -0.06,
    0.95,
    halfTurn,
  ),
  pumpkin: {
    outline: softBox(1, 0.84, 0.7),
    silhouette: { kind: 'radial' },
    face: { lift: -0.1, scale: 1.05 },
  },
};

function box(halfWidth: number, halfHeight: number): [number, number][] {
  return [
    [halfWidth, halfHeight],
    [-halfWidth, halfHeight],
    [-halfWidth, -halfHeight],
    [halfWidth, -halfHeight],
  ];
}
