import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createRemoteMediaCache } from './backendMedia.ts';
import { byteRangeResponse } from './byteRanges.ts';
import { type ChunkReader, serveChunkedDocument, serveChunkedMedia } from './chunkedMedia.ts';
import { serveLocalMediaFile } from './localMedia.ts';
import { writeMediaAddress } from './mediaAddress.ts';
import { serveForAdmittedAccount } from './servedAccount.ts';

const text = '0123456789';
const bytes = new TextEncoder().encode(text);
const requestOf = (url: string, range: string | null = null) =>
  new Request(url, range === null ? {} : { headers: { range } });
const answerOf = async (response: Response | null) =>
  response && [response.status, response.headers.get('content-range'), await response.text()];

/** Players probe with odd ranges, which memory and files answer differently on purpose. */
const ranges: [range: string | null, fromMemory: unknown[], fromFile: unknown[]][] = [
  [null, [200, null, text], [200, null, text]],
  ['bytes=0-0', [206, 'bytes 0-0/10', '0'], [206, 'bytes 0-0/10', '0']],
  ['bytes=7-', [206, 'bytes 7-9/10', '789'], [206, 'bytes 7-9/10', '789']],
  ['bytes=-3', [206, 'bytes 7-9/10', '789'], [206, 'bytes 7-9/10', '789']],
  ['bytes=8-99', [206, 'bytes 8-9/10', '89'], [206, 'bytes 8-9/10', '89']],
  ['bytes=-0', [416, 'bytes */10', ''], [200, null, text]],
  ['bytes=20-', [416, 'bytes */10', ''], [200, null, text]],
  ['bytes=5-2', [200, null, text], [200, null, text]],
  ['bytes=0-1,4-5', [200, null, text], [200, null, text]],
];

const readerOf = (data: Uint8Array, mime: string | null = 'video/mp4'): ChunkReader => ({
  readChunk: async (_, { start, length }) => ({
    data: data.subarray(start, start + length),
    totalSize: data.length,
    mime,
  }),
});

test.each(ranges)('serves the range %s', async (range, fromMemory, fromFile) => {
  const folder = mkdtempSync(join(tmpdir(), 'media-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'a b.mp3'), text);
  const url = writeMediaAddress('media', {
    source: 'local',
    path: join(folder, 'a b.mp3'),
    accountToken: null,
  });

  expect(await answerOf(byteRangeResponse({ bytes, contentType: null }, range))).toEqual(fromMemory);
  expect(await answerOf(await serveLocalMediaFile(requestOf(url, range), [folder]))).toEqual(fromFile);
  const elsewhere = { path: '/agents/ada/film.mp4' };
  if (range !== 'bytes=20-') {
    const chunked = await serveChunkedMedia(readerOf(bytes), elsewhere, requestOf(url, range));
    expect(await answerOf(chunked)).toEqual(fromFile);
  }
});

test('only attachments in their own folder are served, and an empty one is no failure', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'media-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'none.png'), '');
  writeFileSync(join(folder, '.key.png'), 'secret');
  const serve = (path: string) =>
    serveLocalMediaFile(
      requestOf(writeMediaAddress('image', { source: 'local', path, accountToken: null })),
      [folder],
    );
  expect(await answerOf(await serve(`${folder}/none.png`))).toEqual([200, null, '']);
  for (const path of ['/etc/passwd', `${folder}/../x.png`, `${folder}/.key.png`, `${folder}/missing.png`])
    expect(await serve(path)).toBeNull();
});

test('a long file is read as the page takes it, and fails where it changes meanwhile', async () => {
  const film = new Uint8Array(2.5 * 1024 * 1024).map((_, index) => index);
  const reader = readerOf(film);
  const readChunk = vi.spyOn(reader, 'readChunk');
  const request = requestOf('tamb-media://media/box/a');
  const whole = await serveChunkedMedia(reader, { path: 'film.mp4' }, request);
  expect(readChunk).toHaveBeenCalledOnce();
  expect(Buffer.from(film).equals(Buffer.from(await whole.arrayBuffer()))).toBe(true);
  expect(readChunk).toHaveBeenCalledTimes(3);

  const changing = await serveChunkedMedia(reader, { path: 'film.mp4' }, request);
  readChunk.mockResolvedValue({ data: film, totalSize: 7, mime: null });
  await expect(changing.arrayBuffer()).rejects.toThrow('Remote media read failed at byte 1048576');
});

test('a file without an extension gets its type from its bytes, and an HTML page is served whole', async () => {
  const picture = new Uint8Array([0xff, 0xd8, 0xff, 1]);
  const request = requestOf('tamb-media://image/box/a');
  const served = await serveChunkedMedia(readerOf(picture, null), { path: 'photo' }, request);
  expect(served.headers.get('content-type')).toBe('image/jpeg');
  expect((await serveChunkedMedia(readerOf(bytes, null), { path: 'notes' }, request)).status).toBe(404);

  const page = await serveChunkedDocument(readerOf(bytes), { path: 'index.html' });
  expect(await answerOf(page)).toEqual([200, null, text]);
  expect((await serveChunkedDocument(readerOf(new Uint8Array()), { path: 'x' })).status).toBe(404);
});

async function openBackend(answer: (incoming: IncomingMessage, outgoing: ServerResponse) => void) {
  const asked: string[] = [];
  const server = createServer((incoming, outgoing) => {
    asked.push(`${incoming.url} ${incoming.headers.authorization}`);
    answer(incoming, outgoing);
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  onTestFinished(() => void (server.closeAllConnections(), server.close()));
  const account = { token: 'ada' };
  const cache = createRemoteMediaCache({
    backendUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    readBackendHeaders: async () => ({ authorization: account.token }),
  });
  return { account, asked, cache, server };
}
const photo = 'tamb-media://image/backend/photos/1?size=2&account=t';

test('the backend’s media are fetched once for all requests, and again for the next account', async () => {
  const { account, asked, cache } = await openBackend((_, outgoing) => outgoing.end(account.token));
  const read = async () => (await cache.serve(requestOf(photo)))?.text();
  expect(await Promise.all([read(), read()])).toEqual(['ada', 'ada']);
  expect(await read()).toBe('ada');
  expect(asked).toEqual(['/photos/1?size=2 ada']);

  account.token = 'bo';
  cache.clear();
  expect(await read()).toBe('bo');
  expect(asked).toHaveLength(2);
});

test('a refusal reaches the page and isn’t cached, and credentials go only to the backend', async () => {
  const { asked, cache } = await openBackend((_, outgoing) => outgoing.writeHead(403).end());
  expect((await cache.serve(requestOf(photo)))?.status).toBe(403);
  expect((await cache.serve(requestOf(photo)))?.status).toBe(403);
  expect(asked).toHaveLength(2);
  for (const path of ['/127.0.0.1:1/x', '%2F127.0.0.1:1/x', '%5C127.0.0.1:1/x'])
    expect((await cache.serve(requestOf(`tamb-media://image/backend/${path}`)))?.status).toBe(404);
  expect(await cache.serve(requestOf('tamb-media://image/box/x'))).toBeNull();
  expect(asked).toHaveLength(2);
});

test('a fetch is cancelled once nobody waits for it, and the next request starts a new one', async () => {
  let isHeld = true;
  const { cache, server } = await openBackend(({ url }, outgoing) => {
    if (url === '/other' || !isHeld) outgoing.end();
  });
  const pages = [new AbortController(), new AbortController()];
  const answers = pages.map(({ signal }) => cache.serve(new Request(photo, { signal })));
  const [, outgoing] = (await once(server, 'request')) as [IncomingMessage, ServerResponse];
  const left = vi.fn();
  outgoing.on('close', left);
  pages[0]?.abort();
  await cache.serve(requestOf('tamb-media://image/backend/other'));
  expect(left).not.toHaveBeenCalled();
  pages[1]?.abort();
  isHeld = false;
  expect((await cache.serve(requestOf(photo)))?.status).toBe(200);
  expect((await Promise.all(answers)).map((answer) => answer?.status)).toEqual([503, 503]);
  await expect.poll(() => left.mock.calls.length).toBe(1);
});

test.each([
  ['stays', 0, 200, 1],
  ['departs and comes back', 1, 200, 2],
  ['keeps departing', 2, 404, 2],
])('media of an account that %s are answered with $2', async (_, departing, status, tries) => {
  const gate = { departures: 0 };
  const serve = vi.fn(async () => {
    if (gate.departures < departing) gate.departures += 1;
    return new Response('media');
  });
  const response = await serveForAdmittedAccount(gate, async () => 'served', serve);
  expect([response.status, serve.mock.calls.length]).toEqual([status, tries]);
  const refused = await serveForAdmittedAccount(gate, async () => 'refused', serve);
  expect([refused.status, serve.mock.calls.length]).toEqual([404, tries]);
});
