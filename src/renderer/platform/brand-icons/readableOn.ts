import { oklabToSrgb, srgbToOklab, toLinear } from '../theme/colors/oklab.ts';
import { parseHexColor, type RgbaColor } from '../theme/colors/parseColor.ts';

/** A colour for each theme, for pictures that the page's theme doesn't reach. */
export interface SchemeColors {
  light: string;
  dark: string;
}

/** A colour, deepened or lightened where the ground behind it is too much like it. Takes hex digits. */
export const readableOn = (color: string, ground: SchemeColors, leastContrast: number): SchemeColors => ({
  light: apart(color, ground.light, leastContrast),
  dark: apart(color, ground.dark, leastContrast),
});

/** In Oklab a colour keeps its hue on the way to black or white. */
function apart(color: string, ground: string, leastContrast: number): string {
  const behind = luminance(parseHexColor(ground));
  const ink = srgbToOklab(parseHexColor(color));
  const away = behind > 0.4 ? 0 : 1;
  for (let share = 0; share < 1; share += 0.1) {
    const rest = 1 - share;
    const mixed = oklabToSrgb({ l: ink.l * rest + away * share, a: ink.a * rest, b: ink.b * rest }, 1);
    if (contrast(luminance(mixed), behind) >= leastContrast) return `rgb(${mixed.r} ${mixed.g} ${mixed.b})`;
  }
  return away ? '#ffffff' : '#000000';
}

const contrast = (one: number, other: number): number =>
  (Math.max(one, other) + 0.05) / (Math.min(one, other) + 0.05);

const luminance = ({ r, g, b }: RgbaColor): number =>
  0.2126 * toLinear(r / 255) + 0.7152 * toLinear(g / 255) + 0.0722 * toLinear(b / 255);
