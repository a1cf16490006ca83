import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Picture, Pictures, Pixels } from '../../../desktop-runtime/contract/pictures.ts';
import { type AvatarColor, avatarInks } from '../../../foundation/model/bots/avatarColors.ts';
import type { AvatarShape } from '../../../foundation/model/bots/avatarShapes.ts';

/** In points. */
export const TRAY_ICON_SIZE = 22;
const TRAY_SCALES = [1, 2] as const;

export interface TrayImages {
  brand: Picture;
  working: Picture;
  /** The body alone, black on a transparent ground, and the face that goes on it. */
  bot(shape: AvatarShape): Promise<{ body: Picture; face: Picture } | null>;
}

/** Null where the pictures are missing. */
export async function loadTrayImages(folder: string, pictures: Pictures): Promise<TrayImages | null> {
  const load = async (name: string): Promise<Picture | null> => {
    const drawings = await Promise.all(
      TRAY_SCALES.map(async (scale) => {
        const file = await readFile(join(folder, `${name}${scale === 1 ? '' : '@2x'}.bmp`)).catch(() => null);
        const pixels = await (file && pictures.decode(file))?.then((picture) => picture?.pixels());
        return pixels && { ...pixels, scale };
      }),
    );
    const present = drawings.filter((drawing) => drawing !== null && drawing !== undefined);
    return present.length > 0 ? pictures.fromPixels(present) : null;
  };
  const [brand, working] = await Promise.all([load('brand'), load('working')]);
  if (!brand || !working) return null;
  return {
    brand: await resizeTrayIcon(brand, pictures),
    working,
    async bot(shape) {
      const [body, face] = await Promise.all([load(`bot-${shape}`), load(`bot-${shape}-face`)]);
      return body && face && { body, face };
    },
  };
}

/** Resizes a picture to the size of the tray's icon. One that can't be resized stays as it is. */
async function resizeTrayIcon(picture: Picture, pictures: Pick<Pictures, 'fromPixels'>): Promise<Picture> {
  if (picture.width === TRAY_ICON_SIZE && picture.height === TRAY_ICON_SIZE) return picture;
  const drawings = await eachScale(picture, (pixels) => pixels);
  if (drawings.length === 0) return picture;
  const resized = await Promise.all(
    drawings.map(async (pixels) => {
      const side = TRAY_ICON_SIZE * pixels.scale;
      const plain = pictures.fromPixels([{ ...pixels, scale: 1 }]);
      return { ...(await plain.resize(side, side, 'best').pixels()), scale: pixels.scale };
    }),
  );
  const icon = pictures.fromPixels(resized);
  icon.isTemplate = picture.isTemplate;
  return icon;
}

const isComplete = ({ width, height, bytes }: Pixels) => bytes.length === width * height * 4;

const eachScale = async (picture: Picture, change: (pixels: Pixels) => Pixels): Promise<Pixels[]> => {
  const drawings = await Promise.all(TRAY_SCALES.map((scale) => picture.pixels(scale)));
  // A picture without a drawing for a scale gives its nearest one.
  return drawings
    .filter((pixels, index) => pixels.scale === TRAY_SCALES[index] && isComplete(pixels))
    .map(change);
};

/** Fades the rim over one pixel, so that the circle looks round. */
export function circularMask({ width, height, scale, bytes }: Pixels): Pixels {
  const radius = Math.min(width, height) / 2;
  const masked = new Uint8Array(bytes.length);
  for (let row = 0; row < height; row++)
    for (let column = 0; column < width; column++) {
      const distance = Math.hypot(column + 0.5 - width / 2, row + 0.5 - height / 2);
      const coverage = Math.min(1, Math.max(0, radius - distance + 0.5));
      const at = (row * width + column) * 4;
      for (let channel = at; channel < at + 4; channel++)
        masked[channel] = Math.round(bytes[channel]! * coverage);
    }
  return { width, height, scale, bytes: masked };
}

/** The middle of a photo as a circle of this size, in points. Null for a picture without a side. */
export async function circularAvatar(
  picture: Picture,
  size: number,
  pictures: Pick<Pictures, 'fromPixels'>,
): Promise<Picture | null> {
  const side = Math.min(picture.width, picture.height);
  if (side <= 0) return null;
  const square = picture.crop({
    x: Math.floor((picture.width - side) / 2),
    y: Math.floor((picture.height - side) / 2),
    width: side,
    height: side,
  });
  const drawings = await Promise.all(
    TRAY_SCALES.map(async (scale) => {
      const pixels = await square.resize(size * scale, size * scale, 'best').pixels();
      return { ...pixels, scale };
    }),
  );
  const usable = drawings.filter(isComplete).map(circularMask);
  return usable.length > 0 ? pictures.fromPixels(usable) : null;
}

/** Gives the picture itself for black, and for a colour that nobody knows. */
export async function tint(
  picture: Picture,
  color: string,
  pictures: Pick<Pictures, 'fromPixels'>,
): Promise<Picture> {
  const ink = Object.hasOwn(avatarInks, color) ? avatarInks[color as AvatarColor].dark : null;
  if (ink === null) return picture;
  const [red, green, blue] = [1, 3, 5].map((at) => Number.parseInt(ink.slice(at, at + 2), 16) / 255);
  const tinted = await eachScale(picture, ({ bytes, ...size }) => {
    const colored = new Uint8Array(bytes.length);
    for (let at = 0; at < bytes.length; at += 4) {
      const alpha = bytes[at + 3]!;
      colored.set([blue! * alpha, green! * alpha, red! * alpha, alpha], at);
    }
    return { ...size, bytes: colored };
  });
  return tinted.length > 0 ? pictures.fromPixels(tinted) : picture;
}

/** Where a face looks, and how wide open its eyes are. */
export interface FacePose {
  open: number;
  /** In points. */
  gaze: readonly [x: number, y: number];
}

/** Puts the face on its body. Closing eyes grow flat towards their middle. */
export async function faceOnBody(
  { body, face }: { body: Picture; face: Picture },
  pose: FacePose,
  pictures: Pick<Pictures, 'fromPixels'>,
): Promise<Picture> {
  const drawings = await Promise.all(
    TRAY_SCALES.map(async (scale) => wear(await body.pixels(scale), await face.pixels(scale), pose)),
  );
  return pictures.fromPixels(drawings);
}

function wear(body: Pixels, face: Pixels, { open, gaze }: FacePose): Pixels {
  const { width, height, scale } = body;
  const [lookX, lookY] = gaze.map((offset) => offset * scale);
  const middle = middleRowOf(face);
  const bytes = Uint8Array.from(body.bytes);
  for (let row = 0; row < height; row++) {
    const from = middle + (row + 0.5 - lookY! - middle) / open - 0.5;
    for (let column = 0; column < width; column++) {
      const at = (row * width + column) * 4;
      const [b, g, r, a] = sampleAt(face, column - lookX!, from);
      const rest = 1 - a! / 255;
      for (const [channel, value] of [b, g, r, a].entries())
        bytes[at + channel] = Math.min(255, Math.round(value! + bytes[at + channel]! * rest));
    }
  }
  return { width, height, scale, bytes };
}

/** Eyes stand on one line, and the lids close towards it. */
function middleRowOf({ width, height, bytes }: Pixels): number {
  let [sum, weight] = [0, 0];
  for (let at = 3; at < bytes.length; at += 4) {
    sum += bytes[at]! * (Math.floor(at / 4 / width) + 0.5);
    weight += bytes[at]!;
  }
  return weight > 0 ? sum / weight : height / 2;
}

function sampleAt({ width, height, bytes }: Pixels, x: number, y: number): number[] {
  const [left, top] = [Math.floor(x), Math.floor(y)];
  const [dx, dy] = [x - left, y - top];
  return [0, 1, 2, 3].map((channel) => {
    const value = (column: number, row: number) =>
      column < 0 || row < 0 || column >= width || row >= height
        ? 0
        : bytes[(row * width + column) * 4 + channel]!;
    const upper = value(left, top) * (1 - dx) + value(left + 1, top) * dx;
    const lower = value(left, top + 1) * (1 - dx) + value(left + 1, top + 1) * dx;
    return upper * (1 - dy) + lower * dy;
  });
}
