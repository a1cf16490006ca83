import { createServer as createHttp1Server } from 'node:http';
import { createServer as createHttp2Server, type ServerHttp2Session } from 'node:http2';
import { createServer, type Server, type Socket } from 'node:net';
import { duplexPair } from 'node:stream';
import type { Handler, Request, Response } from './loopback.ts';
import { forOwnSiteOnly } from './ownSite.ts';

export interface ClosableServer {
  server: Server;
  close(): void;
}

/** Speaks HTTP/1.1 and HTTP/2 on one port, unencrypted: a connection's first bytes tell which. */
export function createServerOfBothHttpVersions(serve: Handler): ClosableServer {
  const handler = forOwnSiteOnly(serve);
  const http1 = createHttp1Server(handler);
  // Node gives both versions' requests and responses the same members, but not the same types.
  const http2 = createHttp2Server((request, response) =>
    handler(request as unknown as Request, response as unknown as Response),
  );
  const sockets = new Set<Socket>();
  const http2Sessions = new Set<ServerHttp2Session>();
  http2.on('session', (session) => {
    http2Sessions.add(session);
    session.on('close', () => http2Sessions.delete(session));
  });

  const server = createServer((socket) => {
    sockets.add(socket);
    socket.on('close', () => sockets.delete(socket));
    // A client that breaks off is no fault of ours.
    socket.on('error', () => {});
    socket.once('data', (firstBytes) => {
      if (firstBytes.toString('latin1', 0, 3) === 'PRI') {
        // An HTTP/2 session wants a socket that nobody has read from, so it gets the far end of a pipe.
        const [near, far] = duplexPair();
        http2.emit('connection', far);
        near.write(firstBytes);
        socket.pipe(near).pipe(socket);
        socket.on('close', () => far.destroy());
      } else {
        socket.pause();
        socket.unshift(firstBytes);
        http1.emit('connection', socket);
        socket.resume();
      }
    });
  });

  return {
    server,
    close() {
      server.close();
      for (const session of http2Sessions) session.destroy();
      for (const socket of sockets) socket.destroy();
    },
  };
}

/** Ends at once, open streams included. */
export function createHttp1Only(handler: Handler): ClosableServer {
  const server = createHttp1Server(forOwnSiteOnly(handler));
  return {
    server,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}
