import { clamp } from '../../../../foundation/clamp.ts';
import { mixColors } from '../design/paint.ts';
import { dot3, normalize3, type Vec3 } from '../geometry/vectors.ts';

/** Towards the light: from above, a little left, and well in front. */
const light = normalize3([-0.42, 0.72, 0.66]);
/** Light that reaches the side turned away. */
const ambient = 0.62;
/** Faces in nearly the same light share a fill, and so a path. */
const levels = 40;

/** How bright a surface is, from 0 to 1. Light wraps round: the bodies are soft. */
export function brightness(normal: Vec3): number {
  const facing = clamp((dot3(normal, light) + 0.35) / 1.35, 0, 1);
  return ambient + (1 - ambient) * facing;
}

/** The ink as it looks on a solid's brightest side. */
export const litInk = (ink: string) => mixColors(ink, '#ffffff', 0.18);

/** Gives the fill of a surface of this ink. */
export function createShade(ink: string): (normal: Vec3) => string {
  const lit = litInk(ink);
  const fills = new Map<number, string>();
  return (normal) => {
    const level = Math.round(brightness(normal) * levels);
    const fill = fills.get(level) ?? mixColors('#000000', lit, level / levels);
    fills.set(level, fill);
    return fill;
  };
}
