import sharp from 'sharp';
import { expect, test } from 'vitest';
import { createPictures } from './pictures.ts';

const pictures = createPictures();
const plain = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 3, background: '#808080' } });

test('a grey photo is turned upright, and steps run in their order', async () => {
  const photo = await plain(40, 20).toColourspace('b-w').withMetadata({ orientation: 6 }).jpeg().toBuffer();
  const picture = await pictures.decode(photo);
  expect(picture).toMatchObject({ width: 20, height: 40 });
  const small = picture!.resize(10, 20, 'best').crop({ x: 8, y: 19, width: 2, height: 1 });
  expect([...(await small.pixels()).bytes]).toEqual([128, 128, 128, 255, 128, 128, 128, 255]);
});

test.each([
  ['a drawing', async () => Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1"/>')],
  ['half a file', async () => (await plain(200, 200).png().toBuffer()).subarray(0, 120)],
])('%s is no picture', async (_name, make) => {
  expect(await pictures.decode(await make())).toBeNull();
});
