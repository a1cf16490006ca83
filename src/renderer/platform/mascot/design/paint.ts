import { parseHexColor, type RgbaColor } from '../../theme/colors/parseColor.ts';
import type { MascotAppearance, Stop } from '../model.ts';

/** Eyes stay dark in every theme. */
export const plainEyeColor = '#1b1a1c';

/** A page may set its own colour for the eyes. */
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

/** Undefined for a colour that isn't written as six hex digits, such as a variable. */
export const plainColorOf = (color: string): RgbaColor | undefined =>
  /^#[\da-f]{6}$/i.test(color) ? parseHexColor(color) : undefined;

/** Mixes a `share` of `to` into `from`. If only the page can resolve one of them, the page mixes them. */
export function mixColors(from: string, to: string, share: number): string {
  const [a, b] = [plainColorOf(from), plainColorOf(to)];
  if (!a || !b) return `color-mix(in srgb, ${to} ${Math.round(share * 1000) / 10}%, ${from})`;
  const mix = (channel: 'r' | 'g' | 'b') =>
    Math.round(a[channel] + (b[channel] - a[channel]) * share)
      .toString(16)
      .padStart(2, '0');
  return `#${mix('r')}${mix('g')}${mix('b')}`;
}
