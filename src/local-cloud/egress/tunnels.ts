import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { gatewayHeaders } from '../../contracts/coordinator/gatewayWire.ts';
import type { Boxes } from '../box/boxes.ts';
import { bearerOf } from '../serving/loopback.ts';
import type { Accounts, CloudAccount } from '../world/accounts.ts';
import { createTunnelEnd, refuseUpgrade, type TunnelEnd } from './tunnelEnd.ts';

/** The tunnel ends of all boxes. They share the gateway's listener. */
export interface Tunnels {
  of(account: CloudAccount): TunnelEnd;
  upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void;
  dropAll(): void;
}

export function createTunnels({ accounts, boxes }: { accounts: Accounts; boxes: Boxes }): Tunnels {
  const ends = new Map<CloudAccount, TunnelEnd>();
  const of = (account: CloudAccount) => {
    const end = ends.get(account) ?? createTunnelEnd();
    ends.set(account, end);
    return end;
  };
  return {
    of,
    upgrade(request, socket, head) {
      // A client that breaks off is no fault of ours.
      socket.on('error', () => {});
      const { authorization, [gatewayHeaders.portToken]: portToken } = request.headers;
      const account = accounts.ofGatewayToken(bearerOf(authorization));
      if (!account || account.boxTokens.port !== portToken) return refuseUpgrade(socket, 401);
      if (boxes.isAsleep(account)) return refuseUpgrade(socket, 503);
      of(account).accept(request, socket, head);
    },
    dropAll: () => ends.forEach((end) => end.drop()),
  };
}
