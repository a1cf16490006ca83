import sharp from 'sharp';
import { expect, test } from 'vitest';
import { holeCutoutMaskUrl } from './masks.ts';

/** The alpha of each asked pixel of a mask that is drawn at its own size. */
async function alphas(mask: string, points: readonly (readonly [x: number, y: number])[]) {
  const svg = decodeURIComponent(/^url\("data:image\/svg\+xml,(.+)"\)$/.exec(mask)![1]!);
  const { data, info } = await sharp(Buffer.from(svg))
    .ensureAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  return points.map(([x, y]) => data[4 * (y * info.width + x) + 3]);
}

test('holes are wider than what lies in them, unless they have an outline of their own', async () => {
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
