import { short } from '../../mascot/svg/numbers.ts';
import { maskUrl, svgOf } from './svgUrls.ts';

/** A place in an avatar's box, in pixels. */
export interface MaskHole {
  x: number;
  y: number;
  width: number;
  height: number;
  /** Black shapes, as SVG, that give the hole an outline of its own. */
  cutout?: string | undefined;
}

/** Leaves room in an avatar for what lies over it, such as a dot. */
export function holeCutoutMaskUrl({
  size,
  holes,
  gap = 2,
}: {
  size: number;
  holes: readonly MaskHole[];
  gap?: number;
}): string {
  const whole = box(0, 0, size, size);
  const cuts = holes.map(({ x, y, width, height, cutout }) =>
    cutout === undefined
      ? `<path d="${box(x - gap, y - gap, width + 2 * gap, height + 2 * gap)}" fill="#000"/>`
      : shifted(x, y, cutout),
  );
  const mask = `<mask id="c"><path d="${whole}" fill="#fff"/>${cuts.join('')}</mask>`;
  return maskUrl(svgOf(short(size), `${mask}<path d="${whole}" fill="#000" mask="url(#c)"/>`));
}

const box = (x: number, y: number, width: number, height: number) =>
  `M${short(x)} ${short(y)}H${short(x + width)}V${short(y + height)}H${short(x)}Z`;

export const shifted = (x: number, y: number, children: string): string =>
  `<g transform="translate(${short(x)} ${short(y)})">${children}</g>`;
