import { createHash } from 'node:crypto';
import type { EgressTunnelStatus } from '../../../contracts/host/boxState.ts';
import { reportDesktopDurableFileLine } from '../../../foundation/durable/fileWarnings.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { createConnectAgent } from '../../../foundation/network/socketAgent.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import type { ExperimentsService } from '../../accounts/experiments/experimentsService.ts';
import type { CommitRecord } from './commitRecord.ts';
import { PrivateDestinations } from './destinations/privateDestinations.ts';
import { fetchEgressPolicy } from './policyProvider.ts';
import { createEgressTunnelManager, type EgressTunnelManager } from './tunnelManager.ts';
import { tunnelReportOf } from './tunnelTelemetry.ts';

export interface TunnelWiring {
  core: HostCore;
  /** Good for the tunnel's account only. */
  access: BackendAccess;
  experiments: Pick<
    ExperimentsService,
    'checkFeatureGate' | 'getDynamicConfig' | 'isAuthenticatedBootstrapPending'
  >;
  record: CommitRecord;
  isForcedByAdmin(): boolean;
  onStatus(status: EgressTunnelStatus): void;
}

const QUIETLY = { disableExposureLog: true };
const PRIVATE_DESTINATIONS = 'tamb_egress_tunnel_private_destinations';

/** The tunnel of one account. */
export function startTunnel(wiring: TunnelWiring): EgressTunnelManager {
  const { core, access, experiments, record, onStatus } = wiring;
  const isOpen = (gate: string) => experiments.checkFeatureGate(gate, QUIETLY);
  const named = core.environment.egressTunnel;
  let clientId: string | undefined;
  const identified = core.getMachineId().then(
    (machineId) => {
      clientId = createHash('sha256').update(`egress-tunnel:${machineId}`).digest('hex').slice(0, 32);
    },
    (error: unknown) => reportDesktopEdgeFailure('egress-tunnel', 'machine-id', error),
  );

  return createEgressTunnelManager({
    envConnection: named && { ...named, headers: {}, allowPrivate: !core.runtime.facts.isPackaged },
    record,
    onStatus,
    identified,
    clientId: () => clientId,
    fetchPolicy: (signal) => identified.then(() => fetchEgressPolicy(access, signal)),
    // The gates say how soon a policy that can't be refreshed stops being trusted.
    dropThreshold() {
      if (isOpen('tamb_egress_tunnel_strict_fail_closed')) return 1;
      return isOpen('tamb_egress_tunnel_fail_closed') ? 2 : 5;
    },
    ipv4Only: () => isOpen('tamb_egress_tunnel_ipv4_exit'),
    privateDestinations: configuredPrivateDestinations(experiments),
    connectAgent: createConnectAgent(core.connect),
    onResolveFailure: (error) => reportDesktopEdgeFailure('egress-tunnel', 'resolve', error),
    onLifecycle: (event) =>
      core.desktopReports.reportDesktopEgressTunnel(...tunnelReportOf(event, wiring.isForcedByAdmin())),
    log: (line) => console.info(line),
    clock: core.clock,
  });
}

function configuredPrivateDestinations(experiments: TunnelWiring['experiments']): () => PrivateDestinations {
  let cached: { key: string; destinations: PrivateDestinations } | undefined;
  return () => {
    if (experiments.isAuthenticatedBootstrapPending()) return PrivateDestinations.PENDING;
    const { rules } = experiments.getDynamicConfig(PRIVATE_DESTINATIONS, QUIETLY);
    const key = JSON.stringify(rules);
    if (cached?.key === key) return cached.destinations;
    const { destinations, rejected } = PrivateDestinations.parse(rules);
    if (rejected.length > 0)
      reportDesktopDurableFileLine(
        `egress-tunnel: ignored malformed ${PRIVATE_DESTINATIONS} entries ${JSON.stringify(rejected)}`,
      );
    cached = { key, destinations };
    return destinations;
  };
}
