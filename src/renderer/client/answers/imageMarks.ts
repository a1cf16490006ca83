import { number, text } from '../../../foundation/validate/namedValidators.ts';
import {
  type Checked,
  rpcArray,
  rpcLiteral,
  rpcObject,
  rpcUnion,
} from '../../../foundation/validate/rpcValidator.ts';
import type { AnswerKey } from './answerKinds.ts';

/** From 0 at the image's left and top edge to 1 at its right and bottom edge, so that marks fit any size. */
const point = rpcObject({ x: number, y: number });
const rect = rpcObject({ x: number, y: number, width: number, height: number });

const mark = rpcUnion(
  rpcObject({ kind: rpcLiteral('region'), rect, hue: text, comment: text }),
  rpcObject({ kind: rpcLiteral('pin'), point, hue: text, comment: text }),
  rpcObject({ kind: rpcLiteral('stroke'), points: rpcArray(point), hue: text }),
);

/** The marks on one of a Bot's pictures. */
export const markedImage = rpcObject({ source: text, marks: rpcArray(mark) });

export type Point = Checked<typeof point>;
export type Rect = Checked<typeof rect>;
export type Mark = Checked<typeof mark>;
export type MarkedImage = Checked<typeof markedImage>;

/** They belong to the Bot's composer, and to no entry. */
export const imageMarksKey = (agentId: string): AnswerKey => ({ agentId, entryId: 'image-marks' });
