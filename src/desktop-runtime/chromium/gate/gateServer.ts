import { createServer, type IncomingMessage, request, type ServerResponse } from 'node:http';
import type { BoundSocket, Socket } from 'node:net';
import { pipeline } from 'node:stream/promises';
import type { Network } from '../../../foundation/network/network.ts';
import { comesFromSameUser } from '../../../foundation/network/sameUser.ts';
import type { AnswerKept } from '../schemes/keptFiles.ts';
import type { Leases } from './leases.ts';

export interface GateServer {
  close(): void;
}

/**
 * The proxy that the browser's profile names. It leads on to leased hosts only, and reads nothing on the way. The app's
 * own files it answers itself.
 */
export function startGateServer(
  place: BoundSocket,
  leases: Leases,
  connect: Network['connect'],
  answerKept: AnswerKept,
): GateServer {
  const connections = new Set<Socket>();

  const leadOn = async (url: URL, from: Socket): Promise<Socket> => {
    const lease = leases.admit(url, from);
    // Otherwise other users of this computer could get out in our user's name, with the password of the proxy.
    if (!lease || !(await comesFromSameUser(from))) throw new Error('the proxy refused this connection');
    const onward = await connect(url, lease);
    onward.on('error', () => from.destroy());
    if (from.destroyed) onward.destroy();
    else from.once('close', () => onward.destroy());
    return onward;
  };

  const tunnel = async ({ url, socket }: IncomingMessage, head: Buffer) => {
    const onward = await leadOn(new URL(`https://${url}`), socket);
    socket.write('HTTP/1.1 200 Connection Established\r\n\r\n');
    onward.write(head);
    socket.pipe(onward).pipe(socket);
  };

  /** Plain http comes as whole requests. Each gets a connection of its own, since the next may be for another host. */
  const forward = async (asked: IncomingMessage, answer: ServerResponse) => {
    const url = new URL(asked.url ?? '');
    const onward = await leadOn(url, asked.socket);
    const { 'proxy-connection': _, ...headers } = asked.headers;
    const sent = request(url, { method: asked.method, headers, createConnection: () => onward });
    sent.once('response', (reply) => {
      answer.writeHead(reply.statusCode ?? 502, { ...reply.headers, connection: 'close' });
      pipeline(reply, answer).catch(() => {});
    });
    sent.on('error', () => answer.destroy());
    asked.pipe(sent);
  };

  // A refusal is a closed connection: the browser would show any answer as the site's own.
  const server = createServer((asked, answer) => {
    if (!answerKept(asked, answer)) forward(asked, answer).catch(() => answer.destroy());
  });
  server.on('connect', (asked, socket, head) => void tunnel(asked, head).catch(() => socket.destroy()));
  server.on('connection', (socket) => {
    connections.add(socket);
    socket.on('error', () => {});
    socket.once('close', () => connections.delete(socket));
  });
  server.listen(place);

  return {
    close() {
      server.close();
      for (const socket of connections) socket.destroy();
    },
  };
}
