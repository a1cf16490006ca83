import { type BotColor, botInks } from '../../mascot/design/colors.ts';
import { mixColors, parseHex } from '../../mascot/design/paint.ts';
import { toLinear } from '../../theme/oklab.ts';

/** A colour for each theme, for pictures that the page's theme doesn't reach. */
export interface SchemeColors {
  light: string;
  dark: string;
}

/** What a Bot's body needs to stand out from its ground. */
const bodyContrast = 1.8;

/** A colour, deepened or lightened where the ground behind it is too much like it. Both have six hex digits. */
export const readableOn = (
  color: string | SchemeColors,
  ground: SchemeColors,
  leastContrast = bodyContrast,
): SchemeColors => {
  const { light, dark } = typeof color === 'string' ? { light: color, dark: color } : color;
  return { light: apart(light, ground.light, leastContrast), dark: apart(dark, ground.dark, leastContrast) };
};

export const inkAgainst = (color: BotColor, ground: SchemeColors): SchemeColors =>
  readableOn(botInks[color], ground);

function apart(ink: string, ground: string, leastContrast: number): string {
  const away = luminance(ground) > 0.4 ? '#000000' : '#ffffff';
  for (let share = 0; share < 1; share += 0.1) {
    const mixed = mixColors(ink, away, share);
    if (contrast(mixed, ground) >= leastContrast) return mixed;
  }
  return away;
}

function contrast(one: string, other: string): number {
  const [low, high] = [luminance(one), luminance(other)].sort((a, b) => a - b) as [number, number];
  return (high + 0.05) / (low + 0.05);
}

function luminance(color: string): number {
  const [red, green, blue] = (parseHex(color) ?? [0, 0, 0]).map((channel) => toLinear(channel / 255)) as [
    number,
    number,
    number,
  ];
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}
