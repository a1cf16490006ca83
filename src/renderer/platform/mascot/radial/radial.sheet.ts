import { botInks } from '../design/colors.ts';
import type { Sheet } from '../sheet.ts';
import { sheetMark } from '../sheetMark.ts';

const appearance = { ink: botInks.yellow.dark, cutout: false };

/** The pumpkin all round: eyes go behind its ribs, the stem behind its shoulders. */
export const sheet: Sheet = {
  columns: 8,
  cellSize: 140,
  cells: () =>
    [0, 25, -25, 60].flatMap((pitch) =>
      [0, 15, 30, 45, 60, 75, 90, 150].map((yaw) => ({
        label: `${yaw}° ${pitch}°`,
        svg: sheetMark({ body: 'pumpkin', appearance, size: 140, pose: { yaw, pitch } }),
      })),
    ),
};
