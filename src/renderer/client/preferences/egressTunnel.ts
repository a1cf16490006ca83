import type { EgressTunnelStatus } from '../../../contracts/host/boxState.ts';
import { createHostSetting, type HostReadDeps } from '../reads/hostReads.ts';

const TUNNEL_OFF: EgressTunnelStatus = { state: 'off', relayedStreams: 0, refusedPrivateSites: 0 };

/** Whether the web traffic of the user's box leaves through this computer. */
export function createEgressTunnelStore(deps: HostReadDeps) {
  const { desktop } = deps;
  const enabled = createHostSetting(deps, {
    domain: 'computer',
    operation: 'getEgressTunnelEnabled',
    seed: desktop.initialEgressTunnelEnabled,
    read: () => desktop.getEgressTunnelEnabled(),
  });
  const forced = createHostSetting(deps, {
    domain: 'computer',
    operation: 'getEgressTunnelForcedByAdmin',
    seed: false,
    read: () => desktop.getEgressTunnelForcedByAdmin(),
  });
  const status = createHostSetting(deps, {
    domain: 'computer',
    operation: 'getEgressTunnelStatus',
    seed: desktop.initialEgressTunnelStatus ?? TUNNEL_OFF,
    read: () => desktop.getEgressTunnelStatus(),
  });
  const all = [status, forced, enabled];

  return {
    snapshots: enabled.snapshots,
    forcedByAdmin: forced.snapshots,
    status: status.snapshots,
    setEnabled: (next: boolean) => enabled.write(() => desktop.setEgressTunnelEnabled({ enabled: next })),
    /** Takes the tunnel over from the user's other computers. */
    claim: () => desktop.claimEgressTunnel(),
    ingestChanged: enabled.ingest,
    ingestForcedByAdminChanged: forced.ingest,
    ingestStatusChanged: status.ingest,
    connect() {
      for (const setting of all) void setting.connect();
    },
    dispose() {
      for (const setting of all) setting.dispose();
    },
  };
}
