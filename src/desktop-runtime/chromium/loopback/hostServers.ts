import { BoundSocket } from 'node:net';
import { lazy } from '../../../foundation/lazy.ts';
import type { Network } from '../../../foundation/network/network.ts';
import type { Leases } from '../gate/leases.ts';
import type { LoopbackServer } from './loopbackServer.ts';

/** The two ports on this computer that the browser talks to. */
export interface HostPorts {
  loopback: number;
  gate: number;
}

export interface HostServers {
  ports: HostPorts;
  start(): Promise<LoopbackServer>;
  close(): void;
}

/**
 * The browser's profile names both ports, so they are taken at once. Their servers take a while to load, which they
 * do while the browser starts.
 */
export function reserveHostServers(leases: Leases, connect: Network['connect']): HostServers {
  const loopbackPlace = new BoundSocket({ host: '127.0.0.1', port: 0 });
  const gatePlace = new BoundSocket({ host: '127.0.0.1', port: 0 });
  const running: { close(): void }[] = [];
  return {
    ports: { loopback: loopbackPlace.address().port, gate: gatePlace.address().port },
    start: lazy(async () => {
      const [{ startLoopbackServer }, { startGateServer }] = await Promise.all([
        import('./loopbackServer.ts'),
        import('../gate/gateServer.ts'),
      ]);
      const loopback = await startLoopbackServer(loopbackPlace);
      running.push(loopback, startGateServer(gatePlace, leases, connect));
      return loopback;
    }),
    close() {
      for (const server of running) server.close();
    },
  };
}
