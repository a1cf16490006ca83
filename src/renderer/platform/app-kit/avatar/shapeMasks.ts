import type { AvatarShape } from '../../../../foundation/model/bots/avatarShapes.ts';
import { mascotBodyOutlinePath } from '../../mascot/stillMascot.ts';
import { short } from '../../mascot/svg/numbers.ts';
import { groupSlots } from './groupLayout.ts';
import { shifted } from './masks.ts';
import { type GroupParticipant, silhouetteOf } from './participants.ts';
import { maskUrl, svgOf } from './svgUrls.ts';

export interface ShapeBand {
  shape: AvatarShape;
  sizePx: number;
  /** How wide the band is. */
  inflatePx: number;
  /** How far it keeps from the body. */
  gapPx?: number;
}

/** A band that follows a body's outline. Its box is larger than the mark's, and has the same centre. */
export function shapeRingGapMask({ shape, sizePx, inflatePx, gapPx = 0 }: ShapeBand): {
  mask: string;
  centredCanvasPx: number;
} {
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
export function shapeRingMaskUrl(ring: { shape: AvatarShape; sizePx: number; ringPx: number }): string {
  const { shape, sizePx, ringPx } = ring;
  const key = `${shape}:${sizePx}:${ringPx}`;
  const kept = ringMasks.get(key);
  if (kept) return kept;
  const silhouette = mascotBodyOutlinePath(shape, sizePx, { inflate: ringPx, paint: '#fff' });
  const side = short(sizePx + 2 * ringPx);
  const made = maskUrl(svgOf(side, shifted(ringPx, ringPx, silhouette), { isSized: true }));
  ringMasks.set(key, made);
  return made;
}

/** Everything that a group's picture covers, grown by `inflatePx`. */
export function groupSilhouetteMaskUrl({
  participants,
  frame,
  inflatePx,
}: {
  participants: readonly GroupParticipant[];
  /** The side of the picture, in pixels. */
  frame: number;
  inflatePx: number;
}): string {
  const silhouettes = groupSlots(participants.length, frame).map(({ x, y, size }, index) => {
    const path = silhouetteOf(participants[index]!, size, inflatePx);
    if (path !== undefined) return shifted(x + inflatePx, y + inflatePx, path);
    const centre = (at: number) => short(at + inflatePx + size / 2);
    return `<circle cx="${centre(x)}" cy="${centre(y)}" r="${short(size / 2 + inflatePx)}" fill="#000"/>`;
  });
  return maskUrl(svgOf(short(frame + 2 * inflatePx), silhouettes.join('')));
}
