import type { MascotAppearance, Stop } from '../model.ts';

/** Eyes stay dark in every theme. */
export const plainEyeColor = '#1b1a1c';

/** A page may colour them. */
export const eyeColor = `var(--tamb-mark-eye, ${plainEyeColor})`;

/** Null when the eyes are holes. */
export const eyeFill = ({ cutout }: MascotAppearance) => (cutout ? null : eyeColor);

/** Soft light from above, in shares of the body's box: it stays with the body however that moves. */
export const softLight = { cx: 0.34, cy: 0.16, r: 0.95 };

export const softStops = (ink: string): readonly Stop[] => [
  { offset: 0, color: mixColors(ink, '#ffffff', 0.34) },
  { offset: 0.5, color: ink },
  { offset: 1, color: mixColors(ink, '#000000', 0.2) },
];

type Rgb = readonly [red: number, green: number, blue: number];

/** The channels of a colour written as six hex digits. */
export function parseHex(color: string): Rgb | undefined {
  if (!/^#[\da-f]{6}$/i.test(color)) return undefined;
  const value = Number.parseInt(color.slice(1), 16);
  return [value >> 16, (value >> 8) & 255, value & 255];
}

/** Part of the way from one colour to another. What only the page can resolve is left for the page to mix. */
export function mixColors(from: string, to: string, share: number): string {
  const [a, b] = [parseHex(from), parseHex(to)];
  if (!a || !b) return `color-mix(in srgb, ${to} ${Math.round(share * 1000) / 10}%, ${from})`;
  const channel = (index: 0 | 1 | 2) => Math.round(a[index] + (b[index] - a[index]) * share);
  return `#${[channel(0), channel(1), channel(2)].map((value) => value.toString(16).padStart(2, '0')).join('')}`;
}
