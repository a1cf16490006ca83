import { type Agent, Agent as PlainAgent } from 'node:http';
import { Agent as SecureAgent } from 'node:https';
import { isIP } from 'node:net';
import { connect as connectSecurely } from 'node:tls';
import { callbackify } from 'node:util';
import { WebSocket } from 'ws';
import {
  LONGEST_TUNNEL_FRAME,
  type TunnelMode,
  tunnelHeaders,
} from '../../../../contracts/host/egressTunnelWire.ts';
import { bareHostOf } from '../../../../foundation/network/hosts.ts';
import type { Network } from '../../../../foundation/network/network.ts';
import type { BoxConnection } from '../tunnelUrl.ts';

export type ConnectAgent = (url: string) => Agent | undefined;

export interface SocketRequest {
  mode: TunnelMode;
  isRelease?: boolean;
  clientId: string | undefined;
  connectAgent?: ConnectAgent | undefined;
}

const HANDSHAKE_TIMEOUT_MS = 10_000;

export function openTunnelSocket({ url, headers, bearer }: BoxConnection, request: SocketRequest): WebSocket {
  const { mode, isRelease, clientId } = request;
  return new WebSocket(url, {
    headers: {
      ...headers,
      authorization: `Bearer ${bearer}`,
      [tunnelHeaders.mode]: mode,
      ...(isRelease && { [tunnelHeaders.release]: '1' }),
      ...(clientId && { [tunnelHeaders.clientId]: clientId }),
    },
    agent: request.connectAgent?.(url),
    handshakeTimeout: HANDSHAKE_TIMEOUT_MS,
    maxPayload: LONGEST_TUNNEL_FRAME,
    // Nearly all that passes is encrypted, and doesn't shrink.
    perMessageDeflate: false,
  });
}

/** Takes the socket along the host's own way out: by its proxy, and within its deployment. */
export const agentOver =
  (connect: Network['connect']): ConnectAgent =>
  (socketUrl) => {
    const url = new URL(socketUrl.replace(/^ws/, 'http'));
    const host = bareHostOf(url);
    const isSecure = url.protocol === 'https:';
    const open = async () => {
      const socket = await connect(url);
      return isSecure ? connectSecurely({ socket, host, servername: isIP(host) ? '' : host }) : socket;
    };
    const agent = isSecure ? new SecureAgent() : new PlainAgent();
    agent.createConnection = (_, done) => {
      if (done) callbackify(open)(done);
      return undefined;
    };
    return agent;
  };
