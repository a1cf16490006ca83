import { invariant } from '../../../../foundation/errors/invariant.ts';
import { createWidthCache } from '../../../platform/text/textWidth.ts';
import { diagramFont } from '../diagramFont.ts';
import type { DiagramFont, DiagramRequest } from '../diagramResult.ts';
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

const loads = new Map<string, Promise<unknown>>();
// Without the font, widths are a little off, which is better than no diagram.
function fontSettled({ family, source, weight }: DiagramFont): Promise<unknown> {
  const known = loads.get(family);
  if (known) return known;
  const face = new FontFace(family, source, { weight });
  self.fonts.add(face);
  const settled = Promise.allSettled([face.load()]);
  loads.set(family, settled);
  return settled;
}
void fontSettled(diagramFont);

self.onmessage = ({ data }) =>
  void fontSettled(data.font ?? diagramFont).then(() =>
    self.postMessage(answerRequest(data, measurerFor(data.fontFamily))),
  );
