import { softLight, softStops } from '../design/paint.ts';
import type { Gradient, MascotAppearance, RadialFill } from '../model.ts';
import { element, type SvgElement } from './element.ts';

export interface Fill {
  fill: string;
  /** What the fill refers to. */
  definitions: readonly SvgElement[];
}

/** The body's fill: its plain ink for a cut-out, else the ink in soft light. */
export function bodyFill(id: string, { ink, cutout }: MascotAppearance): Fill {
  if (cutout) return { fill: ink, definitions: [] };
  const stops = softStops(ink).map(({ offset, color }) => element('stop', { offset, 'stop-color': color }));
  const gradient = element('radialGradient', { id: `${id}-shade`, ...softLight }, stops);
  return { fill: `url(#${id}-shade)`, definitions: [gradient] };
}

export const radialFill = (id: string, { cx, cy, r, stops }: RadialFill) =>
  element(
    'radialGradient',
    { id, gradientUnits: 'userSpaceOnUse', cx, cy, r },
    stops.map(({ offset, color }) => element('stop', { offset, 'stop-color': color })),
  );

/** A gradient over the unit circle, which its transform lays over the body. */
export const gradientElement = (id: string, { transform, focus, stops }: Gradient) =>
  element(
    'radialGradient',
    {
      id,
      gradientUnits: 'userSpaceOnUse',
      cx: 0,
      cy: 0,
      r: 1,
      fx: focus,
      fy: 0,
      gradientTransform: `matrix(${transform.map((value) => Math.round(value * 1e4) / 1e4).join(' ')})`,
    },
    stops.map(({ offset, color, opacity }) =>
      element('stop', { offset, 'stop-color': color, 'stop-opacity': opacity }),
    ),
  );
