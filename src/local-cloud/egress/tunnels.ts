import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { gatewayHeaders } from '../../contracts/coordinator/gatewayWire.ts';
import type { Boxes } from '../box/boxes.ts';
import { portTokenOf } from '../box/boxTokens.ts';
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
    const known = ends.get(account);
    if (known) return known;
    const end = createTunnelEnd();
    ends.set(account, end);
    account.changes.add(({ kind }) => kind === 'box-away' && end.drop());
    return end;
  };
  return {
    of,
    upgrade(request, socket, head) {
      // A client that breaks off is no fault of ours.
      socket.on('error', () => {});
      const { authorization, [gatewayHeaders.portToken]: portToken } = request.headers;
      const account = accounts.ofGatewayToken(bearerOf(authorization));
      if (!account || portTokenOf(account, 'tunnel') !== portToken) return refuseUpgrade(socket, 401);
      if (!boxes.isRunning(account)) return refuseUpgrade(socket, 503);
      of(account).accept(request, socket, head);
    },
    dropAll: () => ends.forEach((end) => end.drop()),
  };
}
