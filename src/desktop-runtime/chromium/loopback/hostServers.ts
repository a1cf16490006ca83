import { lazy } from '../../../foundation/lazy.ts';
import type { Network } from '../../../foundation/network/network.ts';
import type { Leases } from '../gate/leases.ts';
import type { AnswerKept } from '../schemes/keptFiles.ts';
import type { ReservedHostPorts } from './hostPorts.ts';
import type { LoopbackServer } from './loopbackServer.ts';

export interface HostServers {
  start(): Promise<LoopbackServer>;
  close(): void;
}

/** These servers take a while to load, which they do while the browser starts. */
export function createHostServers(
  places: ReservedHostPorts,
  leases: Leases,
  connect: Network['connect'],
  answerKept: AnswerKept,
): HostServers {
  const running: { close(): void }[] = [];
  return {
    start: lazy(async () => {
      const [{ startLoopbackServer }, { startGateServer }] = await Promise.all([
        import('./loopbackServer.ts'),
        import('../gate/gateServer.ts'),
      ]);
      const loopback = await startLoopbackServer(places.loopback);
      running.push(loopback, startGateServer(places.gate, leases, connect, answerKept));
      return loopback;
    }),
    close() {
      for (const server of running) server.close();
    },
  };
}
