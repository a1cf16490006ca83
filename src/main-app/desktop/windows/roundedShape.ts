import type { Rect } from '../../../desktop-runtime/contract/values.ts';

/** What rounded corners leave out, row by row from the top. Windows are opaque, so whole pixels are cut off. */
const INSETS = {
  12: [9, 6, 5, 4, 3, 2, 1, 1, 1],
  16: [12, 9, 7, 6, 5, 4, 3, 2, 2, 1, 1, 1],
  18: [14, 11, 9, 7, 6, 5, 4, 3, 3, 2, 2, 1, 1, 1],
} as const;

export type CornerRadius = keyof typeof INSETS;

export function roundedShapeOf({ x, y, width, height }: Rect, radius: CornerRadius): Rect[] {
  const corner = INSETS[radius];
  const rows = corner.flatMap((inset, row): Rect[] => {
    const strip = { x: x + inset, width: width - 2 * inset, height: 1 };
    return [
      { ...strip, y: y + row },
      { ...strip, y: y + height - 1 - row },
    ];
  });
  return [...rows, { x, y: y + corner.length, width, height: height - 2 * corner.length }];
}
