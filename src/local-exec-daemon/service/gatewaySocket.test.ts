import { once } from 'node:events';
import { type AddressInfo, connect } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocket, WebSocketServer } from 'ws';
import { scratchFolder } from '../files/testing/scratchFolder.ts';
import { createUploadSpool } from '../uploads/uploadSpool.ts';
import { openGatewaySocket } from './gatewaySocket.ts';

test('a socket closes when its other end stops reading, unless a large file is being sent', async () => {
  const server = new WebSocketServer({ host: '127.0.0.1', port: 0 });
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  onTestFinished(() => {
    vi.useRealTimers();
    for (const client of server.clients) client.terminate();
    server.close();
  });
  const open = async () => {
    const connected = once(server, 'connection');
    const socket = await openGatewaySocket(
      { baseUrl: `http://127.0.0.1:${port}` } as Parameters<typeof openGatewaySocket>[0],
      {
        computerId: 'm',
        network: { connect: async () => connect(port, '127.0.0.1') },
        uploads: createUploadSpool(scratchFolder({})),
        signal: new AbortController().signal,
      },
    );
    const [box] = (await connected) as [WebSocket];
    if (socket.readyState !== WebSocket.OPEN) await once(socket, 'open');
    box.pause();
    return { socket, box };
  };

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const [idle, busy] = [await open(), await open()];
  busy.socket.send(Buffer.alloc(6_000_000));
  await vi.advanceTimersByTimeAsync(60_000);
  expect([idle, busy].map(({ socket }) => socket.readyState === WebSocket.OPEN)).toEqual([false, true]);

  // A file that has arrived no longer keeps the socket open.
  busy.box.resume();
  await once(busy.socket, 'pong');
  busy.box.pause();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(busy.socket.readyState).not.toBe(WebSocket.OPEN);
});
