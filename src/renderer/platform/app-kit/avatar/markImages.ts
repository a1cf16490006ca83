import type { AvatarShape } from '../../../../foundation/model/bots/avatarShapes.ts';
import { readableOn, type SchemeColors } from '../../brand-icons/readableOn.ts';
import { type BotColor, botInks } from '../../mascot/design/colors.ts';
import { mascotBodyOutlinePath, mascotStillFrame, renderStillMascotSvg } from '../../mascot/stillMascot.ts';
import { short } from '../../mascot/svg/numbers.ts';
import { shifted } from './masks.ts';
import { imageUrl, svgOf } from './svgUrls.ts';

const dashWidth = 1;
/** The contrast that a body needs to stand out from its ground. */
const bodyContrast = 1.8;

/** The outline of a Bot that is still being thought of. */
export function dashedShapePlaceholderImage(shape: AvatarShape, color: BotColor, sizePx: number): string {
  const { body, eyes } = mascotStillFrame(shape, sizePx - 2);
  const eyeHoles = `<mask id="e"><path d="${body}" fill="#fff"/><path d="${eyes.join('')}" fill="#000"/></mask>`;
  const tinted = `<path d="${body}" fill-opacity="0.6" stroke="none" mask="url(#e)"/>`;
  const line = `fill="none" stroke-width="${dashWidth}" stroke-dasharray="2 1.5" vector-effect="non-scaling-stroke"`;
  const drawing = shifted(dashWidth, dashWidth, `${tinted}<path d="${body}" ${line}/>`);
  const style = `<style>:root{color-scheme:light dark}${inSchemes('.g', botInks[color])}</style>`;
  return imageUrl(svgOf(short(sizePx), `${style}${eyeHoles}<g class="g">${drawing}</g>`, { isSized: true }));
}

export interface BackedMark {
  shape: AvatarShape;
  color: BotColor;
  sizePx: number;
  /** How far the plate reaches beyond the body. */
  ringPx: number;
  backing: SchemeColors;
  /** "backing" keeps the ink apart from the plate. */
  inkFor?: 'backing';
}

/** A small mark on a plate of its own shape, for busy grounds. */
export function backedShapeMarkImage({ shape, color, sizePx, ringPx, backing, inkFor }: BackedMark): string {
  const ink = inkFor === 'backing' ? inkAgainst(color, backing) : botInks[color];
  const plate = `<g class="b">${mascotBodyOutlinePath(shape, sizePx, { inflate: ringPx })}</g>`;
  const mark = renderStillMascotSvg({ body: shape, ink, size: sizePx });
  const side = short(sizePx + 2 * ringPx);
  const style = `<style>${inSchemes('.b path', backing)}</style>`;
  return imageUrl(svgOf(side, style + shifted(ringPx, ringPx, plate + mark), { isSized: true }));
}

function inkAgainst(color: BotColor, ground: SchemeColors): SchemeColors {
  const { light, dark } = botInks[color];
  return {
    light: readableOn(light, ground, bodyContrast).light,
    dark: readableOn(dark, ground, bodyContrast).dark,
  };
}

function inSchemes(selector: string, { light, dark }: SchemeColors): string {
  const rule = (color: string) => `${selector}{fill:${color};stroke:${color}}`;
  return `${rule(light)}@media (prefers-color-scheme:dark){${rule(dark)}}`;
}
