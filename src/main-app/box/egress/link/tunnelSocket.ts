import { WebSocket } from 'ws';
import {
  LONGEST_TUNNEL_FRAME,
  type TunnelMode,
  tunnelHeaders,
} from '../../../../contracts/host/egressTunnelWire.ts';
import type { ConnectAgent } from '../../../../foundation/network/socketAgent.ts';
import type { BoxConnection } from '../tunnelUrl.ts';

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
