import { eyeColor, plainEyeColor } from './design/paint.ts';
import { defaultZoom, drawingScale } from './design/space.ts';
import { framePicture, pictureDocument } from './engine/picture.ts';
import { stillFrame } from './engine/stillFrame.ts';
import { growLoop } from './geometry/growLoop.ts';
import type { Loop } from './geometry/polygons.ts';
import type { BodyKey, MascotFrame, PaintedPath } from './model.ts';
import { markShape } from './morph/markShape.ts';
import { element, svgText } from './svg/element.ts';
import { loopPath, rounded } from './svg/numbers.ts';

export interface StillMascot {
  body: BodyKey;
  /** One colour, or one for each theme. */
  ink: string | { light: string; dark: string };
  /** In pixels: the body nearly fills a square of this side. */
  size: number;
  fill?: number;
  id?: string;
  frame?: MascotFrame;
}

const inkVariable = '--orvo-bot-still-ink';

/** A resting Bot as a picture of its own, for images and files. Works without a page. */
export function renderStillMascotSvg({
  body,
  ink,
  size,
  fill = defaultZoom,
  id = 'orvo-bot-still',
  frame = stillFrame(body),
}: StillMascot): string {
  const drawingSize = size * drawingScale;
  const margin = rounded((drawingSize - size) / 2, 3);
  const appearance = { ink: typeof ink === 'string' ? ink : `var(${inkVariable})`, cutout: false };
  const zoomed = { ...frame, zoom: (frame.zoom * fill) / defaultZoom };
  const picture = framePicture(zoomed, appearance, drawingSize, { isProof: false });
  const { children } = pictureDocument(picture, appearance, id, size);
  const box = {
    id,
    width: size,
    height: size,
    viewBox: `${margin} ${margin} ${rounded(size, 3)} ${rounded(size, 3)}`,
  };
  const drawing = svgText(element('svg', box, children)).replaceAll(eyeColor, plainEyeColor);
  if (typeof ink === 'string') return drawing;
  const style = `<style>svg{${inkVariable}:${ink.light}}@media (prefers-color-scheme:dark){svg{${inkVariable}:${ink.dark}}}</style>`;
  return drawing.replace('>', `>${style}`);
}

export interface StillPaths {
  body: string;
  eyes: readonly string[];
  /** What the body wears in colours of its own. */
  painted: readonly PaintedPath[];
}

/** The outlines of a resting Bot in a box of this side. */
export function mascotStillFrame(body: BodyKey, size: number, frame = stillFrame(body)): StillPaths {
  const { outline, eyes, painted } = shapeInBox(body, size, frame);
  return {
    body: loopPath(outline),
    eyes: eyes.map(loopPath),
    painted: painted.map(({ fill, loops }) => ({ fill, d: loops.map(loopPath).join('') })),
  };
}

function shapeInBox(body: BodyKey, size: number, frame: MascotFrame) {
  const drawingSize = size * drawingScale;
  const margin = (drawingSize - size) / 2;
  const inBox = (loop: Loop): Loop => loop.map(([x, y]) => [x - margin, y - margin]);
  const { outline, eyes, painted } = markShape({ ...frame, body }, drawingSize, { ink: '', cutout: false });
  return {
    outline: inBox(outline),
    eyes: eyes.map(inBox),
    painted: painted.map(({ fill, loops }) => ({ fill, loops: loops.map(inBox) })),
  };
}

/** A body's outline in a box of this side, grown by `inflate` pixels, as the text of one `path` element. */
export function mascotBodyOutlinePath(
  body: BodyKey,
  size: number,
  { inflate = 0, paint }: { inflate?: number; paint?: string } = {},
): string {
  const { outline } = shapeInBox(body, size, stillFrame(body));
  const d = loopPath(inflate > 0 ? growLoop(outline, [size / 2, size / 2], inflate) : outline);
  return svgText(element('path', paint === undefined ? { d } : { d, fill: paint }));
}
