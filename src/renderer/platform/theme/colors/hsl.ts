/** `h` in degrees from 0 to below 360, the others from 0 to 1. */
export interface HslColor {
  h: number;
  s: number;
  l: number;
}

export function hslToHex({ h, s, l }: HslColor): string {
  if (s === 0) return `#${hexPair(l).repeat(3)}`;
  const q = l < 0.5 ? l * (1 + s) : l + s - l * s;
  const p = 2 * l - q;
  const hue = h / 360;
  return `#${[hue + 1 / 3, hue, hue - 1 / 3].map((t) => hexPair(channelAt(t, p, q))).join('')}`;
}

function channelAt(offset: number, p: number, q: number): number {
  let t = offset;
  if (t < 0) t += 1;
  if (t > 1) t -= 1;
  if (t < 1 / 6) return p + (q - p) * 6 * t;
  if (t < 1 / 2) return q;
  if (t < 2 / 3) return p + (q - p) * (2 / 3 - t) * 6;
  return p;
}

const hexPair = (share: number) =>
  Math.round(share * 255)
    .toString(16)
    .padStart(2, '0');
