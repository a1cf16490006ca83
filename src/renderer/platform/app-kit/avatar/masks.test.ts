import sharp from 'sharp';
import { expect, test } from 'vitest';
import { holeCutoutMaskUrl } from './masks.ts';
import { ringAround } from './ringImage.ts';
import { groupSilhouetteMaskUrl, shapeRingGapMask } from './shapeMasks.ts';

/** The alpha of the given pixels of a mask, drawn at its own size. */
async function alphas(mask: string, points: readonly (readonly [x: number, y: number])[]) {
  const svg = decodeURIComponent(/^url\("data:image\/svg\+xml,(.+)"\)$/.exec(mask)![1]!);
  const { data, info } = await sharp(Buffer.from(svg))
    .ensureAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  return points.map(([x, y]) => data[4 * (y * info.width + x) + 3]);
}

test('holes in an avatar’s mask leave a gap around their content, unless they have their own outline', async () => {
  const hole = { x: 20, y: 20, width: 8, height: 8 };
  const points = [
    [5, 5],
    [24, 24],
    [19, 24],
    [16, 24],
  ] as const;
  expect(await alphas(holeCutoutMaskUrl({ size: 40, holes: [] }), points)).toEqual([255, 255, 255, 255]);
  expect(await alphas(holeCutoutMaskUrl({ size: 40, holes: [hole] }), points)).toEqual([255, 0, 0, 255]);
  const cutout = '<path fill="#000" d="M0 0h8v8H0z"/>';
  const own = holeCutoutMaskUrl({ size: 40, holes: [{ ...hole, cutout }] });
  expect(await alphas(own, points)).toEqual([255, 0, 255, 255]);
});

test('a band around an avatar follows its shape at the given distance', async () => {
  const { mask, centredCanvasPx } = shapeRingGapMask({ shape: 'blob', sizePx: 50, inflatePx: 4, gapPx: 3 });
  expect(centredCanvasPx).toBe(64);
  // The ball's radius is 23, and the middle lies at 32.
  const points = [
    [32, 32 - 25],
    [32, 32 - 29],
    [32, 0],
  ] as const;
  expect(await alphas(mask, points)).toEqual([0, 255, 0]);
});

test('a group shows no more members than it has room for, and those without a shape are round', () => {
  const bot = { kind: 'bot', id: 'marlow', avatarShape: 'star' } as const;
  const person = { kind: 'person', id: 'mira', initials: 'MK' } as const;
  const participants = [bot, person, bot, bot, person];
  const mask = decodeURIComponent(groupSilhouetteMaskUrl({ participants, frame: 36, inflatePx: 2 }));
  expect([mask.match(/<path/g)?.length, mask.match(/<circle/g)?.length]).toEqual([3, 1]);
});

test('a smooth ring surrounds the body and fades in its last pixel', () => {
  const side = 21;
  const rgba = new Uint8ClampedArray(4 * side * side);
  rgba[4 * (10 * side + 10) + 3] = 255;
  const ring = ringAround(rgba, side, 4.5)!;
  const alphaAt = (x: number, y: number) => ring[4 * (y * side + x) + 3];
  expect([10, 11, 13, 14, 15].map((x) => alphaAt(x, 10))).toEqual([0, 255, 255, 128, 0]);
  expect(ringAround(new Uint8ClampedArray(4 * side * side), side, 4)).toBeUndefined();
});
