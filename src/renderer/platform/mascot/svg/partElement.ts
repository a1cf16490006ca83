import { unreachable } from '../../../../foundation/errors/unreachable.ts';
import type { GlyphPart } from '../model.ts';
import { element, opacityAttribute, type SvgElement } from './element.ts';

/** Makes the element for one part of an activity glyph. */
export function partElement(part: GlyphPart, fill: string): SvgElement {
  const opacity = opacityAttribute(part.opacity);
  switch (part.type) {
    case 'disc':
      return element('circle', { cx: part.cx, cy: part.cy, r: part.r, fill, ...opacity });
    case 'ring': {
      const { cx, cy, r, width, arc } = part;
      const length = 2 * Math.PI * r;
      const dash = arc && {
        'stroke-dasharray': `${Math.round(length * arc.fraction * 100) / 100} ${Math.round(length * 100) / 100}`,
        transform: `rotate(${Math.round(arc.startDeg * 100) / 100} ${cx} ${cy})`,
      };
      return element('circle', {
        cx,
        cy,
        r,
        fill: 'none',
        stroke: fill,
        'stroke-width': width,
        ...dash,
        ...opacity,
      });
    }
    case 'shape':
      return element('path', { d: part.d, transform: part.transform, fill, ...opacity });
    case 'stroke': {
      const round = { 'stroke-linecap': 'round', 'stroke-linejoin': 'round' };
      return element('path', {
        d: part.d,
        fill: 'none',
        stroke: fill,
        'stroke-width': part.width,
        ...round,
        ...opacity,
      });
    }
    default:
      return unreachable(part);
  }
}
