import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { readdirSync } from 'node:fs';
import { createServer } from 'node:http';
import { connect } from 'node:net';
import { create, fromBinary, toBinary } from '@bufbuild/protobuf';
import { expect, onTestFinished, test } from 'vitest';
import { WebSocket, WebSocketServer } from 'ws';
import { listenOnLoopback } from '../../local-cloud/serving/loopback.ts';
import { PollOrvoBotUserComputerRequestsResponseSchema as AnswerSchema } from '../../proto/duzaziru/v1/user_computer_pb.js';
import type { ExecutorRequest } from '../executor/executorRequest.ts';
import { fromJsonTransportRequest } from '../executor/jsonFrames.ts';
import { scratchFolder } from '../files/testing/scratchFolder.ts';
import { executorRequestOf } from '../provider/requestFrames.ts';
import { spoolingSocket } from './spoolingSocket.ts';
import { spoolJsonFrame } from './spoolJsonFrame.ts';
import { spoolPollAnswer } from './spoolPollAnswer.ts';
import { createUploadSpool, releaseUpload, SPOOLED_FROM_BYTES, type UploadSpool } from './uploadSpool.ts';

async function* inPieces(bytes: Uint8Array, size: number) {
  for (let at = 0; at < bytes.length; at += size) yield bytes.subarray(at, at + size);
}

/** The content as base64, or the text of the failure. */
async function contentOf(spool: UploadSpool, read: ExecutorRequest | undefined) {
  const request = read && spool.claim(read);
  if (request?.kind !== 'upload') return undefined;
  const pieces = 'release' in request.bytes ? request.bytes : [request.bytes];
  return Array.fromAsync(pieces, (piece) => Buffer.from(piece))
    .then((all) => Buffer.concat(all).toBase64(), String)
    .finally(() => releaseUpload(request));
}

const uploadText = (written: string) =>
  `{"note":{"a":1,"bytesBase64":"kept"},"path":"\\",\\"bytesBase64\\":\\"", "bytesBase64" : "${written}","kind":"upload","requestId":"r"}`;

test.each([
  ['', ''],
  ['YWJj+/8=', 'YWJj+/8='],
  ['YWJj\\r\\n\\u002B\\/8\\u003d', 'YWJj+/8='],
  ['YQ==YWJjYQ==', expect.stringContaining('damaged')],
  ['YWJj!!!!YWJj', expect.stringContaining('damaged')],
])('the content "%s" of a JSON frame reads the same wherever it is cut', async (written, expected) => {
  const spool = createUploadSpool(scratchFolder());
  for (const size of [1, 2, 3, 5, 1000]) {
    const pieces = inPieces(Buffer.from(uploadText(written)), size);
    const frame = JSON.parse(String(await spoolJsonFrame(pieces, { spool, mostKeptBytes: 1000 })));
    expect(frame).toMatchObject({ note: { bytesBase64: 'kept' }, path: '","bytesBase64":"' });
    expect(await contentOf(spool, fromJsonTransportRequest(frame))).toEqual(expected);
  }
});

const large = randomBytes(SPOOLED_FROM_BYTES + 1);
const pollAnswer = toBinary(
  AnswerSchema,
  create(AnswerSchema, {
    requests: [large, large.subarray(0, 18), large].map((data, index) => ({
      id: `q${index}`,
      enqueuedAtMs: 2n ** 40n,
      frame: { frame: { case: 'upload' as const, value: { data, authorizedByApproval: true } } },
    })),
  }),
);
const pollInto = async (spool: UploadSpool) =>
  fromBinary(AnswerSchema, await spoolPollAnswer(inPieces(pollAnswer, 50_000), spool)).requests;

test('a poll’s answer keeps all its fields, and a ticket is never taken for content', async () => {
  const folder = scratchFolder();
  const spool = createUploadSpool(folder);
  const queued = await pollInto(spool);
  const [first, small, last] = queued.map(({ frame }) => executorRequestOf(frame!));
  expect([queued[2], last]).toMatchObject([
    { id: 'q2', enqueuedAtMs: 2n ** 40n },
    { authorization: 'approval' },
  ]);
  expect(readdirSync(folder)).toEqual([]);
  expect(await contentOf(spool, first)).toBe(large.toBase64());
  expect(await contentOf(spool, small)).toBe(large.subarray(0, 18).toBase64());
  spool.dropUnclaimed();
  expect(await contentOf(spool, last)).toMatch(/lost/);
  await expect(spoolPollAnswer(inPieces(pollAnswer.subarray(0, -9), 50_000), spool)).rejects.toThrow(
    'cut off',
  );
  spool.dropUnclaimed();
});

test('content that can’t be stored fails only its own request', async () => {
  const spool = createUploadSpool(`${scratchFolder()}/missing`);
  const [first] = await pollInto(spool);
  expect(await contentOf(spool, executorRequestOf(first!.frame!))).toMatch(/ENOENT/);
});

test('a fragmented message arrives once and in order, and a ping between fragments is answered', async () => {
  const server = createServer();
  const url = new URL(await listenOnLoopback(server, {}));
  const connected = once(new WebSocketServer({ server }), 'connection');
  const spool = createUploadSpool(scratchFolder());
  const createConnection = () => spoolingSocket(connect(Number(url.port), url.hostname), spool);
  const client = new WebSocket(url, { createConnection });
  onTestFinished(() => void server.close());
  const contents: Promise<unknown>[] = [];
  client.on('message', (data: Buffer) =>
    contents.push(contentOf(spool, fromJsonTransportRequest(JSON.parse(String(data))))),
  );

  const [box] = await connected;
  const text = uploadText(large.toBase64());
  box.send(text.slice(0, 1001), { fin: false });
  box.ping();
  await once(box, 'pong');
  box.send(text.slice(1001));
  box.send(uploadText('YQ=='));
  box.close();
  await once(client, 'close');
  expect(await Promise.all(contents)).toEqual([large.toBase64(), 'YQ==']);
});

test('the number of uploads without consent is limited, and dropping them makes room', async () => {
  const spool = createUploadSpool(scratchFolder());
  const receive = async (text: string, mostKeptBytes = 2000) => {
    const frame = await spoolJsonFrame(inPieces(Buffer.from(text), 1000), { spool, mostKeptBytes });
    return fromJsonTransportRequest(JSON.parse(String(frame)));
  };
  const upload = () => receive(uploadText('YQ=='));
  await receive(`{${'"bytesBase64":"YQ==",'.repeat(30)}"kind":"other"}`);
  expect(await contentOf(spool, await upload())).toBe('YQ==');
  await expect(receive(uploadText('YQ=='), 50)).rejects.toThrow('too long');

  for (let count = 0; count < 30; count++) await upload();
  expect(await contentOf(spool, await upload())).toMatch(/Too many/);
  spool.dropUnclaimed();
  expect(await contentOf(spool, await upload())).toBe('YQ==');
});
