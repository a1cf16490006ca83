import { on, once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { WebSocket, WebSocketServer } from 'ws';
import { createFrameWriter } from './frameWriter.ts';

test('each file sent in pieces arrives as one frame, whatever else is sent or fails meanwhile', async () => {
  const server = new WebSocketServer({ host: '127.0.0.1', port: 0 });
  await once(server, 'listening');
  const socket = new WebSocket(`ws://127.0.0.1:${(server.address() as AddressInfo).port}`);
  onTestFinished(() => {
    socket.terminate();
    server.close();
  });
  const [[box]] = await Promise.all([once(server, 'connection'), once(socket, 'open')]);
  const respond = createFrameWriter(socket);
  const piece = (requestId: string, text: string, hasMore: boolean) =>
    respond({ kind: 'file', requestId, bytes: Buffer.from(text), hasMore });

  void piece('a', 'four', true);
  void piece('b', 'other', true);
  void respond({ kind: 'control', requestId: 'c', message: {} });
  void piece('a', '+', true);
  void piece('a', 'end', false);
  void respond({ kind: 'file-error', requestId: 'b', error: 'cancelled' });

  const frames = [];
  for await (const [data] of on(box, 'message')) if (frames.push(JSON.parse(String(data))) === 3) break;
  expect(frames).toMatchObject([
    { kind: 'file', requestId: 'a', bytesBase64: btoa('four+end') },
    { kind: 'file-error', requestId: 'b', error: 'cancelled' },
    { kind: 'control', requestId: 'c' },
  ]);
});
