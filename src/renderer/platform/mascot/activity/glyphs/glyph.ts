import { clamp } from '../../../../../foundation/clamp.ts';
import { designHalf } from '../../design/space.ts';
import { smoothStep } from '../../geometry/vectors.ts';
import type { GlyphClock, GlyphPart } from '../../model.ts';

/** What the melted body becomes: a ball, in design units from the middle with y down. */
export interface GlyphCore {
  x: number;
  y: number;
  radius: number;
  opacity?: number;
}

export interface Glyph {
  /** Enlarges a glyph whose parts are small. */
  zoom?: number;
  core(clock: GlyphClock): GlyphCore;
  /** What is drawn around it. `amount` is how far the body has melted. */
  parts(amount: number, clock: GlyphClock): GlyphPart[];
}

/** How large or strong a part is while the glyph comes and goes. */
export const easeAmount = (amount: number) => smoothStep(amount);

/** Quick at first, then slowing down. */
export const easeOut = (share: number) => 1 - (1 - share) ** 3;

/** Where in a cycle a time lies, from 0 up to 1. */
export const phaseOf = (time: number, cycle: number) => (((time / cycle) % 1) + 1) % 1;

/** Rises from 0 and falls back between two phases of a cycle, also across its end. */
export function pulse(phase: number, from: number, length: number): number {
  const share = phaseOf(phase - from, 1) / length;
  return share < 1 ? Math.sin(Math.PI * share) ** 2 : 0;
}

interface Place {
  x?: number;
  y?: number;
}

export const disc = (
  id: string,
  { x = 0, y = 0, r, opacity }: Place & { r: number; opacity: number },
): GlyphPart => ({ type: 'disc', id, cx: designHalf + x, cy: designHalf + y, r, opacity });

type RingShape = Place & {
  r: number;
  width: number;
  opacity: number;
  arc?: { fraction: number; startDeg: number };
};

export const ring = (id: string, { x = 0, y = 0, r, width, opacity, arc }: RingShape): GlyphPart => ({
  type: 'ring',
  id,
  cx: designHalf + x,
  cy: designHalf + y,
  r,
  width,
  opacity,
  ...(arc ? { arc } : {}),
});

/** The share of a stretch of a cycle that has passed. */
export const passed = (phase: number, from: number, length: number) => clamp((phase - from) / length, 0, 1);
