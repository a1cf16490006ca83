import type { Glyph } from './glyph.ts';

/** Nothing but a ball. */
export const ball: Glyph = { core: () => ({ x: 0, y: 0, radius: 84 }), parts: () => [] };
