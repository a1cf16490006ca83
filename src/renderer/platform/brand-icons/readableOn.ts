import { mixColors, parseHex } from '../mascot/design/paint.ts';

/** A colour for each theme, for pictures that the page's theme doesn't reach. */
interface SchemeColors {
  light: string;
  dark: string;
}

/** A colour, deepened or lightened where the ground behind it is too much like it. Both have six hex digits. */
export const readableOn = (color: string, ground: SchemeColors, leastContrast: number): SchemeColors => ({
  light: apart(color, ground.light, leastContrast),
  dark: apart(color, ground.dark, leastContrast),
});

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

/** From a channel as it is stored to the light that it gives, both from 0 to 1. */
const toLinear = (share: number) => (share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4);
