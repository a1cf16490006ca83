import { mkdtempSync, readdirSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { realClock as clock } from '../../foundation/clock.ts';
import type { Get } from '../link-fetch/boundedGet.ts';
import { followLinkPreviewRedirects } from '../link-fetch/followRedirects.ts';
import { fetchPinnedHttps } from '../link-fetch/pinnedRequest.ts';
import { contactCardHandlers } from './contactCard.ts';
import { createRosterPhotoCache } from './rosterPhotoCache.ts';
import { createRosterPhotoFetch } from './rosterPhotoFetch.ts';

let folder = '';
beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), 'photos-'))));
afterEach(() => rmSync(folder, { recursive: true }));

test.for([
  [{ status: 503 }, { failure: 'http-503', retry: true }],
  [{ headers: { 'content-type': 'text/html' } }, { failure: 'content-type', retry: false }],
  [
    { headers: { 'content-type': 'image/png', 'content-length': '99000000' } },
    { failure: 'oversize', retry: false },
  ],
] as const)('the answer %j is no photo', async ([answer, result]) => {
  const cache = createRosterPhotoCache({ folder, clock, fetch: async () => new Response('x', answer) });
  expect(await cache.fetch('https://photos.test/a')).toEqual({ bytes: null, ...result });
});

const answering =
  (statusCode: number, headers: Record<string, string>): Get =>
  async () => ({ statusCode, headers, body: Buffer.from('x') });
const refused = { bytes: null, failure: expect.stringContaining('LinkPreviewRefusal') };

test.for<[string, Get, object]>([
  ['a public site', answering(200, { 'content-type': 'image/png' }), { bytes: new Uint8Array([120]) }],
  ['a redirect to this computer', answering(302, { location: 'https://127.0.0.1/' }), refused],
  [
    'a name that resolves to this computer',
    (url, options) => fetchPinnedHttps(url, options, { lookup: async () => [{ address: '127.0.0.1' }] }),
    refused,
  ],
])('a stranger’s photo comes only from a public address: %s', async ([, get, result]) => {
  const { fetch } = createRosterPhotoFetch({
    backendUrl: 'http://127.0.0.1:1',
    fetchFromBackend: () => Promise.reject(new Error('not the backend’s')),
    fetchPublic: followLinkPreviewRedirects({ userAgent: 'test', get }),
  });
  const cache = createRosterPhotoCache({ folder, clock, fetch });
  expect(await cache.fetch('https://photos.example.com/a')).toMatchObject(result);
});

test('a full cache removes its oldest photo, and no other files', async () => {
  const [a, b, c] = ['a'.repeat(64), 'b'.repeat(64), 'c'.repeat(64)];
  for (const [age, name] of ['notes.txt', b, a].entries()) {
    writeFileSync(join(folder, name), '');
    utimesSync(join(folder, name), age + 1, age + 1);
  }
  const cache = createRosterPhotoCache({ folder, clock, fetch, entryLimit: 2 });
  expect(await cache.write(c, new Uint8Array(1))).toEqual([b]);
  expect(readdirSync(folder).sort()).toEqual([a, c, 'notes.txt']);
  expect(await cache.read('notes.txt')).toBeNull();
});

test('a contact card has the first valid photo, cropped to a square', async () => {
  const png = await sharp({ create: { width: 600, height: 400, channels: 3, background: 'red' } })
    .png()
    .toBuffer();
  let card = '';
  const { openOrvoBotMessagingContactCard: open } = contactCardHandlers({
    name: 'Bots',
    folder,
    pictures: createRuntimeDouble().runtime.pictures,
    rosterPhotos: { load: async () => new Uint8Array(png) },
    async openFile(path) {
      card = readFileSync(path, 'utf8').replaceAll('\r\n ', '');
      return card.includes('PHOTO') ? '' : 'No program opens this.';
    },
  });
  const lineNumber = '+15550100100';
  await open({
    lineNumber,
    photos: [
      { kind: 'inline', dataUrl: 'data:image/png;base64,AAAA' },
      { kind: 'roster', key: 'a' },
    ],
  });
  expect(card).toContain(`TEL;TYPE=CELL:${lineNumber}\r\n`);
  const photo = Buffer.from(/TYPE=JPEG:(.+)/.exec(card)![1]!, 'base64');
  expect(await sharp(photo).metadata()).toMatchObject({ format: 'jpeg', width: 256, height: 256 });
  await expect(open({ lineNumber })).rejects.toThrow('No program opens this.');
});
