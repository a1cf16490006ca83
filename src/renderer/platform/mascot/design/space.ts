import type { Vec2 } from '../geometry/vectors.ts';

/** Outlines and glyphs are drawn in a square of twice this side, with its centre at (L, L) and y down. */
export const designHalf = 114.2705;

/** The point that a glyph's zoom holds still, on both axes. */
export const designPivot = designHalf;

/** Share of a drawing that the body fills. */
export const defaultZoom = 0.6;

/** A mark's drawing is larger than its box: the body nearly fills the box and has room to move around it. */
export const drawingScale = 0.92 / defaultZoom;

/** Distance between the two eyes at rest, in body units. */
export const eyeSpacing = 0.5;

/** From design space to the body's own units: the body fits in [-1, 1], with y up. */
export const toBody = ([x, y]: Vec2): Vec2 => [(x - designHalf) / designHalf, -(y - designHalf) / designHalf];

export const toDesign = ([x, y]: Vec2): Vec2 => [designHalf + x * designHalf, designHalf - y * designHalf];

/** Share of a sprite's square that the body's radius fills; a sprite is as large as its drawing at the default zoom. */
export const spriteFill = defaultZoom;

/** Small marks share the sprites of this side, scaled down: their paths are made, and kept, once. */
export const leastSpriteSide = 128;

/** Pixels to a body unit in a sprite of this side. */
export const spriteUnit = (side: number) => (spriteFill * side) / 2;

/**
 * How far a body's outline in a sprite may stray, in pixels. A screen doesn't show it, and the outline needs only a
 * third of the points.
 */
export const outlineTolerance = { deviation: 0.06, edge: Infinity };
