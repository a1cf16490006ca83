import type { AvatarShape } from '../../../../foundation/model/bots/avatarShapes.ts';
import { mascotBodyOutlinePath } from '../../mascot/stillMascot.ts';
import { short } from '../../mascot/svg/numbers.ts';
import { maskUrl, svgOf } from './dataUrls.ts';
import { groupSlots } from './groupLayout.ts';

/** A place in an avatar's box, in pixels. */
export interface MaskHole {
  x: number;
  y: number;
  width: number;
  height: number;
  /** Black shapes, as SVG, that give the hole an outline of its own. */
  cutout?: string | undefined;
}

/** Leaves room in an avatar for what lies over it, such as a dot. */
export function holeCutoutMaskUrl({
  size,
  holes,
  gap = 2,
}: {
  size: number;
  holes: readonly MaskHole[];
  gap?: number;
}): string {
  const whole = box(0, 0, size, size);
  const cuts = holes.map(({ x, y, width, height, cutout }) =>
    cutout === undefined
      ? `<path d="${box(x - gap, y - gap, width + 2 * gap, height + 2 * gap)}" fill="#000"/>`
      : shifted(x, y, cutout),
  );
  const mask = `<mask id="c"><path d="${whole}" fill="#fff"/>${cuts.join('')}</mask>`;
  return maskUrl(svgOf(short(size), `${mask}<path d="${whole}" fill="#000" mask="url(#c)"/>`));
}

/** A band that follows a body's outline at a distance. Its box is larger than the mark's, and has the same centre. */
export function shapeRingGapMask({
  shape,
  sizePx,
  inflatePx,
  gapPx = 0,
}: {
  shape: AvatarShape;
  sizePx: number;
  inflatePx: number;
  gapPx?: number;
}): { mask: string; centredCanvasPx: number } {
  const margin = inflatePx + gapPx;
  const side = sizePx + 2 * margin;
  const outer = mascotBodyOutlinePath(shape, sizePx, { inflate: margin, paint: '#fff' });
  const inner = mascotBodyOutlinePath(shape, sizePx, { inflate: gapPx, paint: '#000' });
  const mask = `<mask id="r">${shifted(margin, margin, outer + inner)}</mask>`;
  const band = `<rect width="${short(side)}" height="${short(side)}" fill="#000" mask="url(#r)"/>`;
  return { mask: maskUrl(svgOf(short(side), mask + band)), centredCanvasPx: side };
}

/** Every avatar of a list asks for the same few. */
const ringMasks = new Map<string, string>();

/** A body and the ring around it, as one silhouette. */
export function shapeRingMaskUrl({
  shape,
  sizePx,
  ringPx,
}: {
  shape: AvatarShape;
  sizePx: number;
  ringPx: number;
}): string {
  const key = `${shape}:${sizePx}:${ringPx}`;
  const kept = ringMasks.get(key);
  if (kept) return kept;
  const silhouette = mascotBodyOutlinePath(shape, sizePx, { inflate: ringPx, paint: '#fff' });
  const side = short(sizePx + 2 * ringPx);
  const made = maskUrl(svgOf(side, shifted(ringPx, ringPx, silhouette), { isSized: true }));
  ringMasks.set(key, made);
  return made;
}

/** One member of a group's picture. Without a silhouette of its own it is round. */
export interface Silhouette {
  silhouettePath?: (sizePx: number, inflatePx: number) => string | undefined;
}

/** Everything that a group's picture covers, and a ring around it. */
export function groupSilhouetteMaskUrl({
  participants,
  frame,
  inflatePx,
}: {
  participants: readonly Silhouette[];
  frame: number;
  inflatePx: number;
}): string {
  const silhouettes = groupSlots(participants.length, frame).map(({ x, y, size }, index) => {
    const path = participants[index]?.silhouettePath?.(size, inflatePx);
    if (path !== undefined) return shifted(x + inflatePx, y + inflatePx, path);
    const centre = (at: number) => short(at + inflatePx + size / 2);
    return `<circle cx="${centre(x)}" cy="${centre(y)}" r="${short(size / 2 + inflatePx)}" fill="#000"/>`;
  });
  return maskUrl(svgOf(short(frame + 2 * inflatePx), silhouettes.join('')));
}

const box = (x: number, y: number, width: number, height: number) =>
  `M${short(x)} ${short(y)}H${short(x + width)}V${short(y + height)}H${short(x)}Z`;

export const shifted = (x: number, y: number, children: string): string =>
  `<g transform="translate(${short(x)} ${short(y)})">${children}</g>`;
