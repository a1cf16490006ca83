import { botInks } from '../design/colors.ts';
import type { Expression } from '../design/expressions.ts';
import { stillFrame } from '../engine/stillFrame.ts';
import type { BodyKey } from '../model.ts';
import type { Sheet } from '../sheet.ts';
import { svgText } from '../svg/element.ts';
import { markDocument } from '../svg/markDocument.ts';
import { composeMark } from './composite.ts';

const pairs: readonly (readonly [BodyKey, BodyKey, Expression])[] = [
  ['blob', 'star', 'neutral'],
  ['flower', 'pebble', 'happy'],
  ['wedge', 'gem', 'neutral'],
  ['heart', 'cloud', 'asleep'],
  ['blob', 'crystal', 'happy'],
  ['leaf', 'capsule', 'wide'],
  ['pumpkin', 'sparkle', 'neutral'],
  ['house', 'teardrop', 'squint'],
];

/** One body turning into another. */
export const sheet: Sheet = {
  columns: 10,
  cells: () =>
    pairs.flatMap(([from, to, face], row) =>
      [0, 0.25, 0.5, 0.75, 1].map((share, column) => {
        const appearance = { ink: botInks.blue.dark, cutout: false };
        const bodies = [
          { body: from, weight: 1 - share },
          { body: to, weight: share },
        ].filter(({ weight }) => weight > 0);
        const mark = composeMark({ frame: stillFrame(from, face), bodies, morph: null, appearance }, 160);
        const drawing = markDocument(mark, appearance, `morph${row}-${column}`);
        return {
          label: `${from} ${to} ${share}`,
          svg: svgText(drawing).replace('<svg', '<svg x="-30" y="-30"'),
        };
      }),
    ),
};
