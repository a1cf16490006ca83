import { invariant } from '../../../../foundation/errors/invariant.ts';
import { createWidthCache } from '../../../platform/text/textWidth.ts';
import { diagramFont } from '../diagramFont.ts';
import type { DiagramRequest } from '../diagramResult.ts';
import {
  CODE,
  CODE_FONT,
  EMPHASIS,
  SHIFTED_SIZE,
  SHIFTS,
  STRONG,
  type TextMeasurer,
} from '../engine/text/runs.ts';
import { answerRequest, type WorkerMessage } from './answerRequest.ts';

/** The part of a worker's global scope that the DOM's types lack. */
declare const self: {
  fonts: FontFaceSet;
  onmessage: (event: MessageEvent<DiagramRequest>) => void;
  postMessage(message: WorkerMessage): void;
};

const canvas = new OffscreenCanvas(1, 1).getContext('2d');
invariant(canvas, 'Cannot measure the text of diagrams');
canvas.textRendering = 'geometricPrecision';
const { widthOf } = createWidthCache(canvas);

const measurerFor = (fontFamily: string): TextMeasurer => ({
  width(text, size, style) {
    const face = `${style & EMPHASIS ? 'italic' : 'normal'} ${style & STRONG ? 600 : 400}`;
    const font = `${face} ${style & SHIFTS ? size * SHIFTED_SIZE : size}px ${style & CODE ? CODE_FONT : fontFamily}`;
    return widthOf(text, { font, letterSpacingPx: 0 });
  },
});

const face = new FontFace(diagramFont.family, diagramFont.source, { weight: diagramFont.weight });
self.fonts.add(face);
// Without the font, widths are a little off, which is better than no diagram.
const fontSettled = Promise.allSettled([face.load()]);

self.onmessage = ({ data }) =>
  void fontSettled.then(() => self.postMessage(answerRequest(data, measurerFor(data.fontFamily))));
