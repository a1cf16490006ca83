/*
 * Draws each avatar shape in five poses, first plainly and then with `isProof` set, so that the
 * ten cells of one body fill one row.
 */
import { allAvatarShapes } from '../../../../foundation/model/bots/avatarShapes.ts';
import { botColors, botInks } from '../design/colors.ts';
import type { Sheet } from '../sheet.ts';
import { sheetMark } from '../sheetMark.ts';

/**
 * The label joins the values of a pose: the last gives "20° 25", the empty one adds nothing.
 */
const turns = [{}, { yaw: 30 }, { yaw: 60 }, { yaw: 90 }, { yaw: 20, pitch: 25 }];

/** Every body as it turns: as a Bot, then as a shaded solid. */
export const sheet: Sheet = {
  columns: 10,
  cells: () =>
    allAvatarShapes.flatMap((body, index) => {
      const appearance = {
        ink: botInks[botColors[index % botColors.length] ?? 'purple'].dark,
        cutout: false,
      };
      return [false, true].flatMap((isProof) =>
        turns.map((pose) => ({
          label: `${body} ${Object.values(pose).join('° ')}`,
          svg: sheetMark({ body, appearance, size: 100, pose, isProof }),
        })),
      );
    }),
};
