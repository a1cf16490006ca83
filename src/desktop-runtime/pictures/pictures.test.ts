import sharp from 'sharp';
import { expect, test } from 'vitest';
import { createPictures } from './pictures.ts';

const pictures = createPictures();
const plain = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 3, background: '#808080' } });

test('a grey photo is turned upright, and its resize and crop run in order', async () => {
  const photo = await plain(40, 20).toColourspace('b-w').withMetadata({ orientation: 6 }).jpeg().toBuffer();
  const picture = await pictures.decode(photo);
  expect(picture).toMatchObject({ width: 20, height: 40 });
  const small = picture!.resize(10, 20, 'best').crop({ x: 8, y: 19, width: 2, height: 1 });
  expect([...(await small.pixels()).bytes]).toEqual([128, 128, 128, 255, 128, 128, 128, 255]);
});

test('a photo without its end is shown as far as it goes', async () => {
  const photo = await plain(40, 20).jpeg().toBuffer();
  expect(await pictures.decode(photo.subarray(0, -2))).toMatchObject({ width: 40, height: 20 });
});

test.each([
  ['a drawing', async () => Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1"/>')],
  ['a file’s first bytes', async () => (await plain(200, 200).png().toBuffer()).subarray(0, 30)],
  [
    'a bitmap of a few runs for 15 million pixels',
    async () => bitmap({ depth: 8, height: 1.5e7, packing: 1, rows: '0000' }),
  ],
])('%s is no picture', async (_name, make) => {
  expect(await pictures.decode(await make())).toBeNull();
});

function bitmap({ depth = 24, height = 2, packing = 0, table = '', rows = '' }) {
  const header = Buffer.alloc(54);
  header.write('BM');
  for (const [at, value] of [
    [10, 54 + table.length / 2],
    [14, 40],
    [18, 1],
    [22, height],
    [28, depth],
    [30, packing],
  ] as const)
    header.writeInt32LE(value, at);
  return Buffer.concat([header, Buffer.from(table + rows, 'hex')]);
}

test.each([
  ['from the bottom up', { rows: 'ff0000000000ff00' }],
  ['from the top down', { depth: 32, height: -2, rows: '0000ff00ff000000' }],
  ['with a palette', { depth: 1, table: 'ff0000000000ff00', rows: '0000000080000000' }],
  ['with masks', { depth: 16, packing: 3, table: '00f80000e00700001f000000', rows: '1f00000000f80000' }],
])('a bitmap %s shows red above blue', async (_name, form) => {
  const picture = await pictures.decode(bitmap(form));
  expect([...(await picture!.pixels()).bytes]).toEqual([0, 0, 255, 255, 255, 0, 0, 255]);
  expect(await pictures.decode(bitmap({ ...form, height: 3 }))).toBeNull();
});

test('a run-length encoded bitmap is decoded, even with skipped pixels or cut off within a run', async () => {
  // Two blue, the end of the line; one skipped, one red.
  const rows = '02000000000201000101';
  const packed = bitmap({ depth: 8, packing: 1, table: 'ff0000000000ff00', rows });
  packed.writeInt32LE(2, 18);
  const { bytes } = await (await pictures.decode(packed))!.pixels();
  const [blue, red] = [
    [255, 0, 0, 255],
    [0, 0, 255, 255],
  ];
  expect([...bytes]).toEqual([blue, red, blue, blue].flat());
});

test('a bitmap with the short header of OS/2 is read', async () => {
  const file = Buffer.from(
    '424d000000000000000020000000' + '0c0000000100010001000100' + 'ff00000000ff' + '80000000',
    'hex',
  );
  const { bytes } = await (await pictures.decode(file))!.pixels();
  expect([...bytes]).toEqual([0, 0, 255, 255]);
});
