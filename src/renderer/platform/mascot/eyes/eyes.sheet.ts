import { botInks } from '../design/colors.ts';
import { expressions, isExpression } from '../design/expressions.ts';
import type { BodyKey, EyePair, EyePose } from '../model.ts';
import type { Sheet, SheetCell } from '../sheet.ts';
import { sheetMark } from '../sheetMark.ts';
import { morphPoses } from './morphPoses.ts';

const appearance = { ink: botInks.purple.dark, cutout: false };

const face = (label: string, body: BodyKey, eyes: EyePair, yaw = 0, pitch = 0): SheetCell => ({
  label: `${body} ${label}`,
  svg: sheetMark({ body, appearance, size: 100, eyes, pose: { yaw, pitch } }),
});

const both = (pair: EyePair, change: (eye: EyePose) => EyePose): EyePair => [
  change(pair[0]),
  change(pair[1]),
];

/** Every face, closing lids, and a stroke that turns into an oval. */
export const sheet: Sheet = {
  columns: 9,
  cells: () =>
    (['flower', 'blob', 'egg'] as const).flatMap((body) => {
      const names = Object.keys(expressions).filter(isExpression);
      const { neutral, happy, wide, asleep } = expressions;
      const lids = [1, 0.5, 0.1].flatMap((lidY) =>
        [neutral, happy, wide].map((pair, index) =>
          face(
            `${['open', 'happy', 'wide'][index]} lid ${lidY}`,
            body,
            both(pair, (eye) => ({ ...eye, lidY })),
          ),
        ),
      );
      const morph = Array.from({ length: 9 }, (_, k) => {
        const eyes: EyePair = [
          morphPoses(neutral[0], wide[0], k / 8),
          morphPoses(neutral[1], wide[1], k / 8),
        ];
        return face(`morph ${k}/8`, body, eyes);
      });
      return [
        ...names.map((name) => face(name, body, expressions[name])),
        face('side', body, neutral, 16),
        face('down', body, expressions.reading, -6, -12),
        ...lids,
        ...morph,
        ...[-30, -20, -10, 10, 20, 30].map((yaw) => face(`yaw ${yaw}`, body, neutral, yaw)),
        ...[-20, 20].map((pitch) => face(`pitch ${pitch}`, body, neutral, 0, pitch)),
        face('asleep side', body, asleep, 20),
      ];
    }),
};
