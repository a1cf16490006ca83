import type { PanelPiece } from '../../../contracts/bridges/desktopPanel.ts';
import type { Rect } from '../../../desktop-runtime/contract/values.ts';

/** What a rounded corner leaves out, row by row from the top. Windows are opaque, so whole pixels are cut off. */
const CORNERS: Readonly<Record<PanelPiece['corners'], readonly number[]>> = {
  small: [9, 6, 5, 4, 3, 2, 1, 1, 1],
  large: [12, 9, 7, 6, 5, 4, 3, 2, 2, 1, 1, 1],
};

/** The form of a window that shows nothing but these pieces. */
export const cutPieces = (pieces: readonly PanelPiece[]): Rect[] =>
  pieces.flatMap(({ x, y, width, height, corners }) => {
    const corner = CORNERS[corners];
    const rows = corner.flatMap((inset, row): Rect[] => {
      const strip = { x: x + inset, width: width - 2 * inset, height: 1 };
      return [
        { ...strip, y: y + row },
        { ...strip, y: y + height - 1 - row },
      ];
    });
    return [...rows, { x, y: y + corner.length, width, height: height - 2 * corner.length }];
  });
