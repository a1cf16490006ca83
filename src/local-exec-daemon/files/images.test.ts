import { randomBytes } from 'node:crypto';
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { type JpegReport, prepareImageForModel } from './images.ts';

const plain = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 3, background: 'red' } });
const noise = (side: number) =>
  sharp(randomBytes(side * side * 3), { raw: { width: side, height: side, channels: 3 } })
    .png()
    .toBuffer();

test('an image that fits keeps its bytes; others are resized upright, shrunk or converted', async () => {
  const small = await plain(20, 10).webp().toBuffer();
  expect(await prepareImageForModel(small)).toEqual({ data: small, mimeType: 'image/webp' });
  const converted = await prepareImageForModel(small, { convertUnsupportedModelFormatsToPng: true });
  expect(converted).toMatchObject({ mimeType: 'image/png', reencoded: true });
  const turned = await prepareImageForModel(
    await plain(4000, 100).jpeg().withMetadata({ orientation: 6 }).toBuffer(),
  );
  expect(await sharp(turned.data).metadata()).toMatchObject({ width: 50, height: 2000 });
  const shrunk = await prepareImageForModel(await noise(1200));
  expect((await sharp(shrunk.data).metadata()).width).toBe(960);
  await expect(prepareImageForModel(Buffer.from('<svg/>'))).rejects.toThrow('unsupported');
});

test('a PNG over its budget becomes a JPEG only where that is smaller', async () => {
  const reports: JpegReport[] = [];
  const prepare = async (png: Buffer, pngByteBudgetBytes: number) =>
    (await prepareImageForModel(png, { pngByteBudgetBytes, report: (report) => reports.push(report) }))
      .mimeType;
  const noisy = await noise(100);
  expect(await prepare(noisy, noisy.length)).toBe('image/png');
  expect(await prepare(noisy, noisy.length - 1)).toBe('image/jpeg');
  expect(await prepare(noisy, 10)).toBe('image/jpeg');
  expect(await prepare(await plain(8, 8).png().toBuffer(), 10)).toBe('image/png');
  expect(reports).toEqual([
    { kind: 'converted', quality: 85 },
    { kind: 'converted', quality: 45 },
    { kind: 'no_smaller_jpeg' },
  ]);
});

test.each([0, 255])(
  'a drawing in grey level %s on a transparent background stays visible as a JPEG',
  async (level) => {
    const pixels = Buffer.alloc(100 * 100 * 4, level);
    randomBytes(100 * 100).forEach((alpha, pixel) => (pixels[pixel * 4 + 3] = alpha));
    const png = await sharp(pixels, { raw: { width: 100, height: 100, channels: 4 } })
      .png()
      .toBuffer();
    const { data, mimeType } = await prepareImageForModel(png, { pngByteBudgetBytes: 9000 });
    expect(mimeType).toBe('image/jpeg');
    expect((await sharp(data).stats()).channels[0]!.stdev).toBeGreaterThan(10);
  },
);
