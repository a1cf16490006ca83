import { subscribe } from 'node:diagnostics_channel';
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { isIPv6, type Socket } from 'node:net';
import { networkInterfaces } from 'node:os';

const ANY_PORT = 443;
/** Tunnels have no hardware address. */
const TUNNEL_MAC = '00:00:00:00:00:00';

const open = new Set<Socket>();

/** From then on the process knows its connections. */
export const watchConnections = (): void =>
  subscribe('net.client.socket', (message) => {
    const { socket } = message as { socket: Socket };
    open.add(socket);
    socket.once('close', () => open.delete(socket));
  });

/**
 * Ends each connection that a change of network has cut, which neither end would be told of: a request would wait for
 * its answer as long as it may. Whoever waits hears at once that the connection broke. Either its address is gone, or a
 * VPN has come that now takes what goes to the other end, and drops what still bears the address from before. A cable
 * beside the Wi-Fi cuts nothing: answers still find the old address.
 */
export async function endLostConnections({
  interfaces = networkInterfaces(),
  /** The network has only gone. What no other leads to goes on once it is back. */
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

/** Where a new connection would begin, or nothing if there is no way. Sends nothing. */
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
