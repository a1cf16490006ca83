import sharp from 'sharp';
import { expect, test } from 'vitest';
import { planCardImage } from './cardImage.ts';
import { connectorLinkTitleOf } from './connectorTitles.ts';
import { createDecodeLimiter } from './decodeLimiter.ts';
import { readIconFileSize, readJpegFacts } from './imageSizes.ts';
import { extractPageMetadata } from './pageMetadata.ts';
import { dataUrlOf } from './previewImage.ts';

const PAGE = 'https://a.test/b/c';

test.each([
  ['<title>Plain</title><META content="Graph" PROPERTY=og:title>', { title: 'Graph' }],
  ['<meta name="og:title" content="No"><title> A\n b </title>', { title: 'A b', canonicalUrl: PAGE }],
  ['<!-- <title>No</title> --><script>"<title>No"</script><title>Cut off', { title: 'Cut off' }],
  ['<title>&AMP;lt; &#X41;&#66; &hellip; &#1114112; \u202ea</title>', { title: '< AB &hellip; \ufffd a' }],
  [`<meta name='description' content='1 > "0"'>`, { description: '1 > "0"' }],
  ['<meta property="og:image" content="d?x=1&amp;y=2">', { image: { url: 'https://a.test/b/d?x=1&y=2' } }],
  ['<link rel=canonical href="javascript:alert(1)">', { canonicalUrl: PAGE, image: { kind: 'miss' } }],
  [
    '<link rel=mask-icon href=/m><link rel="shortcut icon" href=/s><link rel=icon sizes=192x192 href=/l>',
    { faviconUrl: 'https://a.test/s', siteIconUrl: 'https://a.test/l' },
  ],
  [
    '<link rel=icon type=image/svg+xml href=/v><link rel=icon href=/w.svg?1><link rel=icon href=/x>',
    { faviconUrl: 'https://a.test/x', siteIconUrl: null },
  ],
  [`<title>${'😀'.repeat(500)}`, { title: `${'😀'.repeat(99)}…` }],
])('reads page %#', (html, fields) => expect(extractPageMetadata(html, PAGE)).toMatchObject(fields));

// A reader that backtracks would take minutes.
test.each(['<meta ', '<meta a="', '<!--', '<script>', '<', ' ', '<a b ', '='])(
  'gets through half a megabyte of %j',
  (piece) =>
    expect(extractPageMetadata(`<meta x ${piece.repeat(500_000 / piece.length)}`, PAGE).title).toBe(''),
);

const noise = (width: number, height: number) =>
  sharp({
    create: {
      width,
      height,
      channels: 3,
      background: 'grey',
      noise: { type: 'gaussian', mean: 128, sigma: 30 },
    },
  });

test('a picture’s size is read from the picture, not from the file around it', async () => {
  const directory = Buffer.from([0, 0, 1, 0, 1, 0, ...Array<number>(12).fill(0), 22, 0, 0, 0]);
  expect(readIconFileSize(directory)).toEqual({ width: 256, height: 256 });
  const png = await noise(300, 400).png().toBuffer();
  expect(readIconFileSize(Buffer.concat([directory, png]))).toEqual({ width: 300, height: 400 });

  const jpeg = await noise(30, 20).jpeg({ progressive: true }).toBuffer();
  expect(readJpegFacts(jpeg)).toEqual({
    size: { width: 30, height: 20 },
    isProgressive: true,
    components: 3,
    scans: 10,
  });
  expect(readJpegFacts(Buffer.concat([jpeg.subarray(0, -2), jpeg.subarray(2)]))).toBeNull();
  expect(readJpegFacts(jpeg.subarray(0, 40))).toBeNull();
});

test('a card copy covers its box, and is never larger than its source', async () => {
  const source = dataUrlOf('image/jpeg', await noise(1200, 400).jpeg().toBuffer());
  expect(planCardImage(source, () => 1)).toEqual({ target: { width: 480, height: 160 }, ratio: 1 });
  expect(planCardImage(source, () => 2.25)).toEqual({ noCopyAt: 2.5 });
});

test('the first decode is always admitted, and gives its room back even when it fails', async () => {
  const runDecode = createDecodeLimiter(async () => {});
  const first = runDecode(() => Promise.reject(new Error('broken')), 1e9);
  expect(runDecode(() => 2, 1)).toBeNull();
  await expect(first).rejects.toThrow('broken');
  expect(await Promise.all([runDecode(() => 3, 1), runDecode(() => 4, 1)])).toEqual([3, 4]);
});

test.each([
  ['=== THREAD PARENT MESSAGE ===\nFrom: Rhys\n\nLunch, <@U1|Mira>?\nMore', 'Lunch, Mira?'],
  ['=== THREAD PARENT MESSAGE ===\nFrom: Rhys\n=== THREAD REPLIES ===\nYes', null],
  ['Not found', null],
])('titles a thread by its first message: %j', async (messages, title) => {
  const mcp = { callTool: async () => JSON.stringify({ messages }) };
  expect(await connectorLinkTitleOf({ kind: 'slack', channelId: 'C1', messageTs: '1.2' }, mcp)).toBe(title);
});
