import { isKeyOf } from '../../../../../foundation/validate/records.ts';
import { outlines } from '../../../../platform/ui-kit/icon/glyphs.ts';
import type { Point } from '../geometry.ts';
import { coordinates, type Markup, path } from '../svgWriter.ts';

const GLYPH_GRID = 24;

/** A label may name any icon. Those that the app has are drawn, and none is fetched. */
export const hasIcon = (name: string): boolean => isKeyOf(outlines, name);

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
