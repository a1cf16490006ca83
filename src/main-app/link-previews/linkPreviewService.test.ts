import { once } from 'node:events';
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { expect, onTestFinished, test, vi } from 'vitest';
import { faviconAddressOf, productImageSampleUrlOf } from '../../contracts/host/siteImageAddresses.ts';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { accountScopeOfPrincipal } from '../../foundation/model/accounts/accountScope.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import type { Get } from '../link-fetch/boundedGet.ts';
import { withDevelopmentSites } from '../link-fetch/developmentSites.ts';
import { followLinkPreviewRedirects } from '../link-fetch/followRedirects.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import { cacheFileOf } from './cacheFile.ts';
import { createDecodeLimiter } from './decodeLimiter.ts';
import { createFaviconRoute } from './faviconRoute.ts';
import { createLinkPreviewService } from './linkPreviewService.ts';
import { readDataUrl } from './previewImage.ts';
import { createProductImageRoute } from './productImageRoute.ts';
import { pruneLinkPreviewCache } from './pruneCache.ts';
import { type LinkRequest, LinkUnreachable } from './readLink.ts';

const SITE = 'https://a.example.test';
const ISSUE = 'https://github.com/garden/shed/issues/7';
const DAY_MS = 24 * 60 * 60_000;
const ada = accountScopeOfPrincipal({ principal: 'ada' });
const bob = accountScopeOfPrincipal({ principal: 'bob' });

type Answer = (response: ServerResponse) => unknown;
const file =
  (type: string, body: string | Buffer): Answer =>
  (response) =>
    response.writeHead(200, { 'content-type': type }).end(body);
const page = (html: string) => file('text/html', html);
const status =
  (code: number, headers = {}): Answer =>
  (response) =>
    response.writeHead(code, headers).end();

const photo = await sharp({
  create: {
    width: 960,
    height: 640,
    channels: 3,
    background: 'grey',
    noise: { type: 'gaussian', mean: 128, sigma: 30 },
  },
})
  .jpeg()
  .toBuffer();
const article = {
  '/': page('<title>Walk</title><meta property="og:image" content="/photo">'),
  '/photo': file('image/jpeg; q=1', photo),
};

async function openPreviews(answers: Record<string, Answer>) {
  const asked: string[] = [];
  const server = createServer((request, response) => {
    const path = request.url?.replace('/sites/a.example.test', '') ?? '';
    asked.push(path);
    (answers[path] ?? status(404))(response);
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const cacheDir = await mkdtemp(join(tmpdir(), 'link-previews-'));
  onTestFinished(async () => {
    server.close().closeAllConnections();
    await rm(cacheDir, { recursive: true, force: true });
  });

  const sitesUrl = new URL(`http://127.0.0.1:${(server.address() as AddressInfo).port}/sites`);
  const getPublic = vi.fn<Get>(async () => ({ statusCode: 404, headers: {}, body: Buffer.alloc(0) }));
  const fetchResource = followLinkPreviewRedirects({
    userAgent: '',
    get: withDevelopmentSites(getPublic, sitesUrl),
  });
  const clock = createManualClock({ now: Date.now() });
  const now = { scope: ada, scale: 1 };
  const callTool = vi.fn(async (): Promise<string | null> => '{"title":"Private plans"}');
  const { fetchLinkMetadata } = createLinkPreviewService({
    fetchResource,
    clock,
    mcp: { callTool },
    backend: {} as BackendAccess,
    getAccountScope: () => now.scope,
    imageWork: {
      largestScaleFactor: () => now.scale,
      runDecode: createDecodeLimiter(async () => {}),
      pictures: createRuntimeDouble().runtime.pictures,
    },
  });
  const read = (url: string, more: Partial<LinkRequest> = {}) =>
    fetchLinkMetadata({ cacheDir, url, accountScope: now.scope, ...more });
  return { read, asked, clock, now, callTool, cacheDir, fetchResource, getPublic, sitesUrl };
}

const widthOf = async (metadata: { imageDataUrl: string | null } | null) =>
  (await sharp(readDataUrl(metadata?.imageDataUrl ?? '')?.bytes).metadata()).width;

test('several previews of a link share one read, and each gets the picture in its size', async () => {
  const { read, asked, now } = await openPreviews(article);
  const card = { image: 'card' } as const;
  const answers = await Promise.all([read(SITE, card), read(SITE, card), read(SITE)]);
  expect(await Promise.all(answers.map(widthOf))).toEqual([240, 240, 960]);
  expect(await widthOf(await read(SITE, card))).toBe(240);
  now.scale = 2;
  expect(await widthOf(await read(SITE, card))).toBe(480);
  expect(await widthOf(await read(SITE))).toBe(960);
  expect(asked.toSorted()).toEqual(['/', '/favicon.ico', '/photo']);
});

test('a preview is shown even if it can’t be written to the disk', async () => {
  const { read, cacheDir } = await openPreviews(article);
  const noFolder = join(cacheDir, 'file');
  await writeFile(noFolder, '');
  expect(await read(SITE, { cacheDir: noFolder })).toMatchObject({ title: 'Walk' });
});

test('a site is not asked before somebody points at its link', async () => {
  const { read, asked } = await openPreviews(article);
  expect(await read(SITE, { beforeHover: true })).toBeNull();
  expect(asked).toEqual([]);
  await read(SITE);
  expect(await read(SITE, { beforeHover: true })).toMatchObject({ title: 'Walk' });
});

test('links, redirects and pictures can’t reach the development server by its own address', async () => {
  const answers: Record<string, Answer> = {};
  const { read, asked, getPublic, sitesUrl } = await openPreviews(answers);
  answers['/out'] = status(302, { location: `${sitesUrl}/secret` });
  answers['/'] = page(
    `<title>A</title><meta property=og:image content=${sitesUrl}/x><link rel=icon href=https://[::1]/>`,
  );
  expect(await read(`${SITE}/out`)).toBeNull();
  expect(await read(`${SITE}/%2e%2e/..\\`)).toMatchObject({ title: 'A', imageDataUrl: null });
  expect(await read(sitesUrl.href)).toBeNull();
  await read('https://a.example.test.evil.test/');
  expect(asked).toEqual(['/out', '/', '/favicon.ico']);
  expect(getPublic.mock.calls.map(([url]) => url.host)).toEqual(['a.example.test.evil.test']);
});

test.each([
  ['a missing page', status(404), null, 1],
  ['a way to the sign-in', status(302, { location: '/login' }), null, 2],
  ['a file', file('application/pdf', '<title>No</title>'), null, 2],
  ['a failing site', status(503), expect.any(LinkUnreachable), 2],
  ['a broken connection', (response: ServerResponse) => response.destroy(), expect.any(LinkUnreachable), 2],
])('%s has no preview, and only a lasting failure is remembered', async (_, answer, outcome, reads) => {
  const { read, asked } = await openPreviews({ '/': answer, '/login': page('<title>Welcome</title>') });
  for (const _ of [1, 2]) expect(await read(SITE).catch((error: unknown) => error)).toEqual(outcome);
  expect(asked.filter((path) => path === '/')).toHaveLength(reads);
});

test('an older preview outlasts a failing site, a damaged one is fetched again, and old files are deleted', async () => {
  const answers = { ...article };
  const { read, clock, cacheDir } = await openPreviews(answers);
  await read(SITE);
  await writeFile(cacheFileOf(cacheDir, ada, new URL(SITE)), '{"cacheVersion":7');
  expect(await read(SITE)).toMatchObject({ title: 'Walk' });
  answers['/'] = status(500);
  await clock.advance(2 * DAY_MS);
  expect(await read(SITE)).toMatchObject({ title: 'Walk' });

  const folder = join(cacheDir, 'link-previews', ada);
  await writeFile(join(folder, 'notes.txt'), '');
  await pruneLinkPreviewCache(cacheDir, clock.now());
  expect(await readdir(folder)).toHaveLength(2);
  expect(await pruneLinkPreviewCache(cacheDir, clock.now() + 30 * DAY_MS)).toEqual({ errors: [] });
  expect(await readdir(folder)).toEqual(['notes.txt']);
});

test('a preview that was stored before drawings were excluded is shown without them', async () => {
  const { read, asked, cacheDir } = await openPreviews(article);
  await read(SITE);
  asked.length = 0;
  const path = cacheFileOf(cacheDir, ada, new URL(SITE));
  const drawing = 'data:image/svg+xml,<svg/>';
  const [head = ''] = (await readFile(path, 'utf8')).split('\n');
  const { cardImage: _, metadata, ...entry } = JSON.parse(head);
  const before = { ...entry, cacheVersion: 7, metadata: { ...metadata, siteIconDataUrl: drawing } };
  await writeFile(path, `${JSON.stringify(before)}\n${drawing}`);
  const shown = await read(SITE);
  expect([shown?.title, JSON.stringify(shown).includes('svg'), asked]).toEqual(['Walk', false, []]);
});

test('a private title stays with its account', async () => {
  const { read, now, callTool, getPublic } = await openPreviews({});
  expect(await read(ISSUE, { beforeHover: true })).toMatchObject({ title: 'Private plans' });
  expect(callTool).toHaveBeenCalledWith('get_issue', { owner: 'garden', repo: 'shed', issue_number: 7 });
  expect(getPublic).not.toHaveBeenCalled();

  now.scope = bob;
  callTool.mockImplementationOnce(async () => {
    now.scope = ada;
    return '{"title":"Asked with the token of Ada"}';
  });
  await expect(read(ISSUE)).rejects.toThrow('Another account');
  now.scope = bob;
  callTool.mockResolvedValue(null);
  expect(await read(ISSUE)).toBeNull();
});

test('the picture routes give pictures, and nothing else', async () => {
  const huge = await sharp(photo).png().toBuffer();
  huge.writeUInt32BE(900_000, 16);
  const { fetchResource, clock, asked } = await openPreviews({
    ...article,
    '/': page('<link rel=icon href=/icon>'),
    '/icon': file('image/png', 'pixels'),
    '/drawing': file('image/svg+xml', '<svg/>'),
    '/bomb': file('image/png', huge.subarray(0, 100)),
  });
  const product = (source: string) =>
    createProductImageRoute(fetchResource)(new Request(productImageSampleUrlOf(source)));
  const sources = [`${SITE}/photo`, `${SITE}/`, `${SITE}/bomb`, `${SITE}/drawing`, 'https://127.0.0.1/', ''];
  const answers = await Promise.all(sources.map(product));
  expect(answers.map((answer) => answer.status)).toEqual([200, 404, 404, 404, 400, 400]);

  asked.length = 0;
  const route = createFaviconRoute(fetchResource, clock);
  const favicon = (link: string) => route(new Request(faviconAddressOf(link) ?? ''));
  for (const path of ['/private', '/other']) expect(await (await favicon(SITE + path)).text()).toBe('pixels');
  expect((await favicon('https://127.0.0.1/')).status).toBe(404);
  expect(asked).toEqual(['/favicon.ico', '/', '/icon']);
});
