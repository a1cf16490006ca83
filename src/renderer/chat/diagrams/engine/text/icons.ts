import { isKeyOf } from '../../../../../foundation/validate/records.ts';
import { outlines as glyphs } from '../../../../platform/ui-kit/icon/glyphs.ts';
import type { Point } from '../geometry.ts';
import { coordinates, type Markup, path } from '../svgWriter.ts';

const GLYPH_GRID = 24;
const outlines = {
  ...glyphs,
  internet: glyphs.globe,
  database: 'M4 6a8 3 0 1 0 16 0a8 3 0 1 0-16 0V18a8 3 0 0 0 16 0V6M4 12a8 3 0 0 0 16 0',
  disk: 'M5 3h14a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2h-14a2 2 0 0 1-2-2v-14a2 2 0 0 1 2-2zM7 10a5 5 0 1 0 10 0a5 5 0 1 0-10 0M12 10L8 17',
};

/** A label may name any icon. Those that the app has are drawn, and none is fetched. */
export const hasIcon = (name: string): boolean => isKeyOf(outlines, name);

/**
 * Finds our icon for one of another collection, such as "mdi:server-network": the first word that names one
 * of ours.
 */
export const nearestIcon = (name: string, otherwise: keyof typeof outlines): string =>
  [name, ...name.split(/[^a-z]+/i)].find(hasIcon) ?? otherwise;

export function drawIcon(
  name: string,
  { x, y }: Point,
  size: number,
  colour: string | number,
): Markup | false {
  const transform = coordinates`translate(${x - size / 2} ${y - size / 2}) scale(${size / GLYPH_GRID})`;
  return (
    isKeyOf(outlines, name) &&
    path(outlines[name], {
      transform,
      fill: 'none',
      stroke: colour,
      'stroke-width': 2,
      'stroke-linecap': 'round',
    })
  );
}
