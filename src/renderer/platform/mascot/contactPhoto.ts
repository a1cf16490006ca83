import { invariant } from '../../../foundation/errors/invariant.ts';
import { type BotColor, botColors, botInks } from './design/colors.ts';
import { mixColors } from './design/paint.ts';
import type { BodyKey } from './model.ts';
import { mascotStillFrame } from './stillMascot.ts';
import { element, svgText } from './svg/element.ts';

export interface BotCharacter {
  shape: BodyKey;
  color: BotColor;
}

const photoSide = 512;
/** The mark's box, and the part of the plane around it that the photo shows. */
const markSize = 100;
const viewBox = { x: -24, y: -24, side: 148 };

const backgrounds = Object.fromEntries(
  botColors.map((color) => [color, mixColors(botInks[color].light, '#ffffff', 0.8)]),
) as Record<BotColor, string>;

/** A Bot's portrait, for address books and other apps. */
function contactPhotoSvg({ shape, color }: BotCharacter): string {
  const { body, eyes, painted } = mascotStillFrame(shape, markSize);
  const { x, y, side } = viewBox;
  const photo = element(
    'svg',
    { width: photoSide, height: photoSide, viewBox: `${x} ${y} ${side} ${side}` },
    [
      element('rect', { x, y, width: side, height: side, fill: backgrounds[color] }),
      element('path', { d: body, fill: botInks[color].light }),
      element('path', { d: eyes.join(''), fill: '#FFFFFF' }),
      ...painted.map(({ d, fill }) => element('path', { d, fill })),
    ],
  );
  return svgText(photo);
}

/** The same as the data URL of a PNG image. */
export async function contactPhotoPng(character: BotCharacter): Promise<string> {
  const image = new Image();
  image.src = `data:image/svg+xml;utf8,${encodeURIComponent(contactPhotoSvg(character))}`;
  try {
    await image.decode();
  } catch (error) {
    image.removeAttribute('src');
    throw error;
  }
  const canvas = document.createElement('canvas');
  canvas.width = photoSide;
  canvas.height = photoSide;
  try {
    const context = canvas.getContext('2d');
    invariant(context, 'Cannot create a canvas context for the Orvo Bot contact photo');
    context.drawImage(image, 0, 0, photoSide, photoSide);
    return canvas.toDataURL('image/png');
  } finally {
    // The page keeps a canvas's pixels until long after nobody uses it.
    canvas.width = 0;
    canvas.height = 0;
  }
}
