import { eyeFill } from '../design/paint.ts';
import type { MascotAppearance, SphereDrawing } from '../model.ts';
import { drawing, element, type SvgElement } from './element.ts';
import { bodyFill, gradientElement } from './fills.ts';

/** The drawing of the ball. */
export function sphereDocument(
  sphere: SphereDrawing,
  appearance: MascotAppearance,
  id = 'orvo-sphere',
  displaySize = sphere.size,
): SvgElement {
  const definitions: SvgElement[] = [];
  const layers: SvgElement[] = [];
  const { glow, proof } = sphere;

  if (glow?.halo) {
    definitions.push(gradientElement(`${id}-halo`, glow.halo.gradient));
    layers.push(element('path', { d: glow.halo.d, fill: `url(#${id}-halo)`, 'fill-rule': 'evenodd' }));
  }

  const fillOfBody = () => {
    if (proof) {
      definitions.push(
        gradientElement(`${id}-light`, proof.light),
        element('clipPath', { id: `${id}-proof` }, [
          element('path', { d: sphere.body, 'clip-rule': 'evenodd' }),
        ]),
      );
      return `url(#${id}-light)`;
    }
    if (glow) {
      definitions.push(gradientElement(`${id}-body`, glow.body));
      return `url(#${id}-body)`;
    }
    const { fill, definitions: light } = bodyFill(id, appearance);
    definitions.push(...light);
    return fill;
  };
  layers.push(element('path', { d: sphere.body, fill: fillOfBody(), 'fill-rule': 'evenodd' }));

  const eyes = eyeFill(appearance);
  if (sphere.eyes !== '' && eyes !== null) layers.push(element('path', { d: sphere.eyes, fill: eyes }));

  if (proof) {
    const lines = proof.lines
      .filter(({ d }) => d !== '')
      .map(({ d, color, width, opacity }) =>
        element('path', { d, fill: 'none', stroke: color, 'stroke-width': width, 'stroke-opacity': opacity }),
      );
    layers.push(element('g', { 'clip-path': `url(#${id}-proof)` }, lines));
  }
  const defined = definitions.length > 0 ? [element('defs', {}, definitions)] : [];
  return drawing(sphere.size, id, displaySize, [...defined, ...layers]);
}
