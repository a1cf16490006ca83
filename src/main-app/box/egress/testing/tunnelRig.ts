import { createServer } from 'node:http';
import type { EgressTunnelStatus } from '../../../../contracts/host/boxState.ts';
import { realClock } from '../../../../foundation/clock.ts';
import { createTunnelEnd } from '../../../../local-cloud/egress/tunnelEnd.ts';
import { listenOnLoopback } from '../../../../local-cloud/serving/loopback.ts';
import { createCommitRecord } from '../commitRecord.ts';
import { UNRESTRICTED_POLICY } from '../destinations/egressPolicy.ts';
import { PrivateDestinations } from '../destinations/privateDestinations.ts';
import {
  createEgressTunnelManager,
  type EgressTunnelManager,
  type TunnelManagerDeps,
} from '../tunnelManager.ts';
import type { TunnelEvent } from '../tunnelTelemetry.ts';

/** The local cloud's end of a tunnel on a real socket, and computers that attach to it. */
export async function openTunnelRig() {
  const box = createTunnelEnd();
  const server = createServer().on('upgrade', (request, socket, head) => rig.accept(request, socket, head));
  const url = (await listenOnLoopback(server, {})).replace('http', 'ws');
  const managers: EgressTunnelManager[] = [];
  const rig = {
    box,
    /** A test may answer in the box's place. */
    accept: box.accept,
    connection: { url, headers: {}, bearer: 'token' },
    startComputer(name: string, deps: Partial<TunnelManagerDeps> = {}) {
      let urls: string[] = [];
      const record =
        deps.record ??
        createCommitRecord({
          getEgressTunnelCommittedBoxUrls: () => urls,
          setEgressTunnelCommittedBoxUrls(next) {
            urls = [...next];
          },
        });
      let status: EgressTunnelStatus | undefined;
      const events: TunnelEvent[] = [];
      const lines: string[] = [];
      const manager = createEgressTunnelManager({
        envConnection: null,
        record,
        identified: Promise.resolve(),
        clientId: () => name,
        fetchPolicy: async () => ({ kind: 'policy', policy: UNRESTRICTED_POLICY, privateRules: [] }),
        dropThreshold: () => 3,
        ipv4Only: () => false,
        privateDestinations: () => PrivateDestinations.EMPTY,
        onStatus(next) {
          status = next;
        },
        onLifecycle: (event) => void events.push(event),
        onResolveFailure() {},
        log: (line) => void lines.push(line),
        clock: realClock,
        ...deps,
      });
      managers.push(manager);
      manager.setBoxConnection(rig.connection);
      return { ...manager, record, events, lines, status: () => status, state: () => status?.state };
    },
    close() {
      for (const manager of managers) manager.dispose();
      box.drop();
      server.close();
    },
  };
  return rig;
}
