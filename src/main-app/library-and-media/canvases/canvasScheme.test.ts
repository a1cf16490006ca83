import { gzipSync } from 'node:zlib';
import { Code, ConnectError } from '@connectrpc/connect';
import { beforeEach, expect, test } from 'vitest';
import { buildCanvasUrl } from '../../../contracts/host/canvasAddress.ts';
import { realClock } from '../../../foundation/clock.ts';
import type { CanvasPayload } from './canvasPayloads.ts';
import { type CanvasScheme, registerCanvasProtocol } from './canvasScheme.ts';

const locator = { kind: 'store', storeId: 'store-abcdefghijklmnopqrstuvwx', canvasId: 'beds' } as const;
const payload = (script: string): CanvasPayload => ({
  renderBundleGzip: gzipSync(JSON.stringify({ version: 1, script })),
  dataJson: new Uint8Array(),
  assets: [],
});
const away = new ConnectError('Nobody is there.', Code.Unavailable);

let answer: CanvasPayload | Error;
let reads: number;
let answering: Promise<void>;
let scheme: CanvasScheme;
let serve: (request: Request) => Promise<Response>;

beforeEach(() => {
  reads = 0;
  answering = Promise.resolve();
  answer = payload('plant("peas")');
  scheme = registerCanvasProtocol({
    schemes: {
      serve(_, fn) {
        serve = fn;
        return () => {};
      },
    },
    clock: realClock,
    fetch,
    allowInsecureUrls: true,
    async readPayload() {
      reads++;
      const found = answer;
      await answering;
      if (found instanceof Error) throw found;
      return found;
    },
    isEnabled: () => true,
    hasRuntimes: () => true,
    mayRunRoutines: () => false,
    mayRunConnectorTools: () => true,
    readTypeface: async () => undefined,
  });
});

async function open(revision: string | null = null) {
  const response = await serve(new Request(buildCanvasUrl(locator, 'dark', null, revision)));
  return { status: response.status, text: await response.text() };
}

test('a page that was opened once can be opened again while the backend is away', async () => {
  await open();
  answer = away;
  for (const revision of [null, null, 'newer', 'newer'])
    expect(await open(revision)).toMatchObject({
      status: 200,
      text: expect.stringContaining('plant("peas")'),
    });
});

test('a page is read again in the background, and at once when it is known to have changed', async () => {
  await open();
  answer = payload('plant("beans")');
  expect((await open()).text).toContain('peas');
  await expect.poll(async () => (await open()).text).toContain('beans');
  answer = payload('plant("kale")');
  expect((await open('2')).text).toContain('kale');
});

test('a page that changes while it is read shows its new state', async () => {
  const slow = Promise.withResolvers<void>();
  answering = slow.promise;
  const first = open('1');
  answer = payload('plant("kale")');
  const second = open('2');
  slow.resolve();
  expect([(await first).text, (await second).text]).toEqual([
    expect.stringContaining('peas'),
    expect.stringContaining('kale'),
  ]);
});

test.each([
  ['deleted', new ConnectError('This page was deleted.', Code.NotFound), 410],
  ['hidden from the user', new ConnectError('No.', Code.PermissionDenied), 404],
  ['damaged', { ...payload(''), renderBundleGzip: new Uint8Array([1, 2, 3]) }, 422],
])('a page that is %s stops showing soon after it is opened again', async (_, found, status) => {
  await open();
  answer = found;
  await expect.poll(async () => (await open()).status).toBe(status);
});

test('no page of an account that has left is shown, not even one that was still loading', async () => {
  await open();
  const opening = open();
  scheme.clear();
  await opening;
  answer = away;
  expect((await open()).status).toBe(404);
  expect(reads).toBeGreaterThan(1);
});
