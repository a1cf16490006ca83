import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo, BoundSocket } from 'node:net';
import { type WebSocket, WebSocketServer } from 'ws';

/**
 * Carries what DevTools is too slow for: streams, long bodies and ports. Every address holds a random token, works
 * once, and is known only to the page that it was made for.
 */
export interface LoopbackServer {
  socketOrigin: string;
  expectRequest(answer: (request: IncomingMessage, response: ServerResponse) => void): Expected;
  expectSocket(origin: string, join: (socket: WebSocket) => void): Expected;
  close(): void;
}

export interface Expected {
  address: string;
  /** Forgets an expected connection, which won't come any more. */
  withdraw(): void;
}

export async function startLoopbackServer(place: BoundSocket): Promise<LoopbackServer> {
  const requests = new Map<string, (request: IncomingMessage, response: ServerResponse) => void>();
  const sockets = new Map<string, { origin: string; join: (socket: WebSocket) => void }>();
  const upgrades = new WebSocketServer({ noServer: true, maxPayload: LONGEST_MESSAGE });

  const server = createServer((request, response) => {
    const answer = take(requests, request.url);
    if (answer) answer(request, response);
    else response.writeHead(404).end();
  });
  server.on('upgrade', (request, socket, head) => {
    const expected = take(sockets, request.url);
    if (!expected || request.headers.origin !== expected.origin) return socket.destroy();
    upgrades.handleUpgrade(request, socket, head, expected.join);
  });
  server.listen(place);
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;

  const expect = <T>(waiting: Map<string, T>, scheme: string, visitor: T): Expected => {
    const path = `/${randomBytes(18).toString('base64url')}`;
    waiting.set(path, visitor);
    return { address: `${scheme}://127.0.0.1:${port}${path}`, withdraw: () => void waiting.delete(path) };
  };

  return {
    socketOrigin: `ws://127.0.0.1:${port}`,
    expectRequest: (answer) => expect(requests, 'http', answer),
    expectSocket: (origin, join) => expect(sockets, 'ws', { origin, join }),
    close() {
      server.close();
      server.closeAllConnections();
      for (const socket of upgrades.clients) socket.terminate();
    },
  };
}

const LONGEST_MESSAGE = 512 * 1024 * 1024;

function take<T>(waiting: Map<string, T>, path = ''): T | undefined {
  const found = waiting.get(path);
  waiting.delete(path);
  return found;
}
