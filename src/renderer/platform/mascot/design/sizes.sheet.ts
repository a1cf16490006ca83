import { allAvatarShapes } from '../../../../foundation/model/bots/avatarShapes.ts';
import type { Sheet } from '../sheet.ts';
import { sheetMark } from '../sheetMark.ts';
import { botColors, botInks } from './colors.ts';

/** Every body at the sizes that the pages use. */
export const sheet: Sheet = {
  columns: 12,
  cellSize: 96,
  cells: () =>
    allAvatarShapes.flatMap((body, index) =>
      [96, 40, 24, 18].map((size) => {
        const appearance = {
          ink: botInks[botColors[index % botColors.length] ?? 'purple'].dark,
          cutout: false,
        };
        return { label: `${body} ${size}`, svg: sheetMark({ body, appearance, size }) };
      }),
    ),
};
