import { subscribe } from 'node:diagnostics_channel';
import type { Socket } from 'node:net';
import { networkInterfaces } from 'node:os';

const open = new Set<Socket>();

/** From then on the process knows its connections. */
export const watchConnections = (): void =>
  subscribe('net.client.socket', (message) => {
    const { socket } = message as { socket: Socket };
    open.add(socket);
    socket.once('close', () => open.delete(socket));
  });

/**
 * Ends each connection that began at an address which this computer no longer has. Nothing can come by it any more, and
 * neither end would be told: a request would wait for its answer as long as it may. Whoever waits hears at once that
 * the connection broke.
 */
export function endLostConnections(interfaces = networkInterfaces()): void {
  const own = Object.values(interfaces).flatMap((found = []) => found.map(({ address }) => address));
  for (const socket of open) {
    const { localAddress } = socket;
    if (localAddress && !own.includes(localAddress))
      socket.destroy(Object.assign(new Error('The network has changed'), { code: 'ECONNRESET' }));
  }
}
