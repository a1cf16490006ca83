import type { IncomingHttpHeaders, IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { gatewayHeaders } from '../../contracts/coordinator/gatewayWire.ts';
import type { CloudParts } from '../parts.ts';
import { bearerOf } from '../serving/loopback.ts';
import type { CloudAccount } from '../world/accounts.ts';

/** Sockets that the gateway serves, by path. */
export type GatewaySockets = Record<
  string,
  (socket: WebSocket, account: CloudAccount, headers: IncomingHttpHeaders) => void
>;

const LONGEST_MESSAGE = 150 * 1024 * 1024;

/** The gateway's WebSockets, behind the same two tokens as its commands. No web page can send those. */
export function createGatewaySockets(
  deps: Pick<CloudParts, 'accounts' | 'boxes' | 'tunnels'> & { sockets: GatewaySockets },
) {
  const server = new WebSocketServer({ noServer: true, maxPayload: LONGEST_MESSAGE });
  return {
    upgrade(request: IncomingMessage, line: Duplex, head: Buffer) {
      const { url = '', headers } = request;
      const account = deps.accounts.ofGatewayToken(bearerOf(headers.authorization));
      const serve = Object.hasOwn(deps.sockets, url) ? deps.sockets[url] : undefined;
      if (!serve) return deps.tunnels.upgrade(request, line, head);
      const isAdmitted = account && account.boxTokens.port === headers[gatewayHeaders.portToken];
      if (!isAdmitted || !deps.boxes.isRunning(account)) return void line.destroy();
      server.handleUpgrade(request, line, head, (socket) =>
        serve(
          socket.on('error', () => {}),
          account,
          headers,
        ),
      );
    },
    close: () => server.clients.forEach((socket) => socket.terminate()),
  };
}
