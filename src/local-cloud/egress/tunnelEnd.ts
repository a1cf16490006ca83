import type { IncomingMessage } from 'node:http';
import { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import {
  decodeTunnelFrame,
  encodeTunnelFrame,
  LONGEST_TUNNEL_FRAME,
  TUNNEL_OCCUPIED_STATUS,
  tunnelCloseCodes,
  tunnelHeaders,
} from '../../contracts/host/egressTunnelWire.ts';

/** `own`: the box uses its own network. `awaited`: its computer has gone without giving the route back. */
export type EgressRoute = 'own' | 'tunnel' | 'awaited';

/** One box's end of the egress tunnel. One computer holds it at a time. */
export interface TunnelEnd {
  accept(request: IncomingMessage, socket: Duplex, head: Buffer): void;
  route(): EgressRoute;
  /** A connection by way of the holder. One that it refuses fails with the reason as its message. */
  open(host: string, port: number): Duplex;
  drop(): void;
}

interface Holder {
  link: WebSocket;
  clientId: unknown;
  streams: Map<number, Duplex>;
}

const PIECE_BYTES = 64 * 1024;

export const refuseUpgrade = (socket: Duplex, status: number): void =>
  void socket.end(`HTTP/1.1 ${status} Refused\r\nconnection: close\r\ncontent-length: 0\r\n\r\n`);

export function createTunnelEnd(): TunnelEnd {
  const server = new WebSocketServer({ noServer: true, maxPayload: LONGEST_TUNNEL_FRAME });
  const isRelease = ({ headers }: IncomingMessage) => headers[tunnelHeaders.release] === '1';
  server.on('headers', (headers, request) => {
    if (isRelease(request)) headers.push(`${tunnelHeaders.release}: 1`);
  });
  let holder: Holder | undefined;
  let isCommitted = false;
  let lastStreamId = 0;

  const attach = (link: WebSocket, clientId: unknown) => {
    const streams = new Map<number, Duplex>();
    holder = { link, clientId, streams };
    isCommitted = true;
    link.on('message', (message) => {
      const frame = message instanceof Uint8Array ? decodeTunnelFrame(message) : null;
      const stream = frame && streams.get(frame.streamId);
      if (!frame || !stream) return;
      if (frame.kind === 'data') {
        if (!stream.push(frame.payload)) link.pause();
        return;
      }
      streams.delete(frame.streamId);
      if (frame.kind === 'refused') stream.destroy(new Error(frame.reason));
      else stream.push(null);
      link.resume();
    });
    link.on('close', (code) => {
      for (const stream of streams.values()) stream.destroy(new Error('detached'));
      if (holder?.link !== link) return;
      holder = undefined;
      if (code === tunnelCloseCodes.released) isCommitted = false;
    });
    link.send(encodeTunnelFrame({ kind: 'confirmed', streamId: 0 }));
  };

  return {
    accept(request, socket, head) {
      const { [tunnelHeaders.clientId]: clientId, [tunnelHeaders.mode]: mode } = request.headers;
      const isAnothers = holder && (clientId === undefined || holder.clientId !== clientId);
      if (isAnothers && mode !== 'claim') return refuseUpgrade(socket, TUNNEL_OCCUPIED_STATUS);
      server.handleUpgrade(request, socket, head, (link) => {
        // A close follows each error.
        link.on('error', () => {});
        holder?.link.close(tunnelCloseCodes.occupied);
        if (!isRelease(request)) return attach(link, clientId);
        holder = undefined;
        isCommitted = false;
        link.close(tunnelCloseCodes.released);
      });
    },
    route: () => (holder ? 'tunnel' : isCommitted ? 'awaited' : 'own'),
    open(host, port) {
      if (!holder) throw new Error('detached');
      return openStream(holder, ++lastStreamId, { host, port });
    },
    drop() {
      for (const link of server.clients) link.terminate();
    },
  };
}

function openStream({ link, streams }: Holder, streamId: number, to: { host: string; port: number }): Duplex {
  const close = () => link.send(encodeTunnelFrame({ kind: 'close', streamId }));
  const stream = new Duplex({
    readableHighWaterMark: LONGEST_TUNNEL_FRAME,
    read: () => link.resume(),
    write(chunk: Buffer, _, done) {
      for (let start = 0; start < chunk.length; start += PIECE_BYTES) {
        const payload = chunk.subarray(start, start + PIECE_BYTES);
        const isLast = start + PIECE_BYTES >= chunk.length;
        link.send(encodeTunnelFrame({ kind: 'data', streamId, payload }), isLast ? done : undefined);
      }
      if (chunk.length === 0) done();
    },
    final(done) {
      close();
      done();
    },
    destroy(error, done) {
      if (streams.delete(streamId)) close();
      link.resume();
      done(error);
    },
  });
  streams.set(streamId, stream);
  link.send(encodeTunnelFrame({ kind: 'open', streamId, ...to }));
  return stream;
}
