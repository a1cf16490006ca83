import type { CSSProperties } from 'react';
import { colorVar, type KitColor } from '../styling/kitColor.ts';
import { gridOf, type IconGrid } from './createIcon.tsx';

const sizes = {
  '2xs': 12,
  xs: 14,
  sm: 16,
  base: 16,
  md: 18,
  lg: 20,
  xl: 24,
} as const;

/** "prose" grows with the text that the icon stands in. */
export type IconSizeName = keyof typeof sizes | 'prose';
export type IconSize = IconSizeName | number;

/** The style of an icon, for elements of React and for those that are changed in place. */
export function iconStyle({ size, color }: { size: IconSize; color?: KitColor | undefined }): CSSProperties {
  const length = typeof size === 'number' ? `${size}px` : size === 'prose' ? '1.15em' : `${sizes[size]}px`;
  return {
    ['--icon-size' as string]: length,
    ...(color && { color: colorVar('icon', color) }),
  };
}

/** Where a number is needed, "prose" counts as the size of ordinary text. */
export const iconSizePx = (size: IconSize): number =>
  typeof size === 'number' ? size : size === 'prose' ? 15 : sizes[size];

export const iconGrid = (size: IconSize): IconGrid => gridOf(iconSizePx(size));
