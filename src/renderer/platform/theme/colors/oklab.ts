import { clamp } from '../../../../foundation/clamp.ts';
import type { RgbaColor } from './parseColor.ts';

/** Lightness from 0 to 1; `a` and `b` are signed. Equal distances look equal. */
export interface OklabColor {
  l: number;
  a: number;
  b: number;
}

export function srgbToOklab(color: Pick<RgbaColor, 'r' | 'g' | 'b'>): OklabColor {
  const [r, g, b] = [toLinear(color.r / 255), toLinear(color.g / 255), toLinear(color.b / 255)];
  const l = Math.cbrt(0.4122214708 * r + 0.5363325363 * g + 0.0514459929 * b);
  const m = Math.cbrt(0.2119034982 * r + 0.6806995451 * g + 0.1073969566 * b);
  const s = Math.cbrt(0.0883024619 * r + 0.2817188376 * g + 0.6299787005 * b);
  return {
    l: 0.2104542553 * l + 0.793617785 * m - 0.0040720468 * s,
    a: 1.9779984951 * l - 2.428592205 * m + 0.4505937099 * s,
    b: 0.0259040371 * l + 0.7827717662 * m - 0.808675766 * s,
  };
}

/** Colours that the screen can't show give the nearest channels. */
export function oklabToSrgb({ l: lightness, a, b }: OklabColor, alpha: number): RgbaColor {
  const l = (lightness + 0.3963377774 * a + 0.2158037573 * b) ** 3;
  const m = (lightness - 0.1055613458 * a - 0.0638541728 * b) ** 3;
  const s = (lightness - 0.0894841775 * a - 1.291485548 * b) ** 3;
  return {
    r: channelOf(4.0767416621 * l - 3.3077115913 * m + 0.2309699292 * s),
    g: channelOf(-1.2684380046 * l + 2.6097574011 * m - 0.3413193965 * s),
    b: channelOf(-0.0041960863 * l - 0.7034186147 * m + 1.707614701 * s),
    a: clamp(alpha, 0, 1),
  };
}

/** From a channel as it is stored to the light that it gives, both from 0 to 1. */
export const toLinear = (share: number): number =>
  share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
const fromLinear = (light: number) =>
  light <= 0.0031308 ? light * 12.92 : 1.055 * light ** (1 / 2.4) - 0.055;
const channelOf = (light: number) => Math.round(clamp(fromLinear(light), 0, 1) * 255);
