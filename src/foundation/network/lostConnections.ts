import { subscribe } from 'node:diagnostics_channel';
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { isIPv6, type Socket } from 'node:net';
import { networkInterfaces } from 'node:os';

const ANY_PORT = 443;
/** Tunnels have no hardware address. */
const TUNNEL_MAC = '00:00:00:00:00:00';

const open = new Set<Socket>();

/** Keeps track of the connections that the process opens from now on. */
export const watchConnections = (): void =>
  subscribe('net.client.socket', (message) => {
    const { socket } = message as { socket: Socket };
    open.add(socket);
    socket.once('close', () => open.delete(socket));
  });

/**
 * Ends each connection that a change of network has cut. Neither end would be told, and a request would wait for its
 * answer as long as it may; this way it fails at once. A connection is cut when its address is gone, or when a new VPN
 * takes the traffic to the other end and drops what still has the old address. A cable beside the Wi-Fi cuts nothing:
 * answers still find the old address.
 */
export async function endLostConnections({
  interfaces = networkInterfaces(),
  /** The network may only be away for a while. Connections that no other network could carry go on once it is back. */
  mayComeBack = false,
} = {}): Promise<void> {
  const linkOf = (address: string) =>
    Object.values(interfaces).find((link) => link!.some((own) => own.address === address));
  await Promise.all(
    [...open].map(async (socket) => {
      const { localAddress, remoteAddress } = socket;
      if (!localAddress || !remoteAddress) return;
      const link = linkOf(localAddress);
      const addressNow = await addressTowards(remoteAddress);
      if (link) {
        const linkNow = linkOf(addressNow ?? localAddress);
        if (linkNow === link || linkNow?.[0]!.mac !== TUNNEL_MAC) return;
      } else if (mayComeBack && !addressNow) return;
      socket.destroy(Object.assign(new Error('The network has changed'), { code: 'ECONNRESET' }));
    }),
  );
}

/** The local address of a new connection, or undefined if there is no route. Sends nothing. */
async function addressTowards(remoteAddress: string): Promise<string | undefined> {
  const probe = createSocket(isIPv6(remoteAddress) ? 'udp6' : 'udp4');
  try {
    probe.connect(ANY_PORT, remoteAddress);
    await once(probe, 'connect');
    return probe.address().address;
  } catch {
    return undefined;
  } finally {
    probe.close();
  }
}
