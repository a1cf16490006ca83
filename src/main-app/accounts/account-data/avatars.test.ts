import { expect, test, vi } from 'vitest';
import { resolveMivrenAvatarDataUrl } from './avatars.ts';
import { readBodyWithCap } from './cappedBody.ts';

const png = new Uint8Array([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
const pngUrl = `data:image/png;base64,${png.toBase64()}`;

test('a picture is fetched once, wherever it is wanted', async () => {
  const fetch = vi.fn(async () => new Response(png));
  const url = 'https://pictures.test/once';
  expect(await resolveMivrenAvatarDataUrl(null, { preferredUrl: ` ${url} `, fetch })).toBe(pngUrl);
  expect(await resolveMivrenAvatarDataUrl(url, { fetch })).toBe(pngUrl);
  expect(fetch).toHaveBeenCalledTimes(1);
});

test.each([
  ['a web page', 'https://pictures.test/page', async () => new Response('<html>')],
  ['a refusal', 'https://pictures.test/gone', async () => new Response(png, { status: 404 })],
  ['an unreachable site', 'https://pictures.test/offline', () => Promise.reject(new TypeError('offline'))],
  ['a file on this computer', 'file:///home/ada/secret.png', async () => new Response(png)],
])('no avatar comes from %s', async (_, url, fetch) => {
  expect(await resolveMivrenAvatarDataUrl(url, { fetch })).toBe(null);
  // The other address may still do.
  const pictures = async () => new Response(png);
  const either = (input: string | URL | Request) => (new Request(input).url === url ? fetch() : pictures());
  const other = `https://pictures.test/instead-of-${encodeURIComponent(url)}`;
  expect(await resolveMivrenAvatarDataUrl(other, { preferredUrl: url, fetch: either })).toBe(pngUrl);
});

test('reading a body stops as soon as it exceeds the cap', async () => {
  const cancel = vi.fn();
  const endless = () =>
    new ReadableStream<Uint8Array<ArrayBuffer>>({
      pull: (stream) => stream.enqueue(new Uint8Array(400)),
      cancel,
    });
  expect(await readBodyWithCap(new Response(endless()), 1000)).toBe(null);
  expect(cancel).toHaveBeenCalledTimes(1);
  const announced = new Response(endless(), { headers: { 'content-length': '3000' } });
  expect(await readBodyWithCap(announced, 1000)).toBe(null);
  expect(await readBodyWithCap(new Response(png), 8)).toEqual(png);
  expect(await readBodyWithCap(new Response(''), 8)).toBe(null);
});
