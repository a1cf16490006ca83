import { isDeepStrictEqual } from 'node:util';
import type { EgressTunnelStatus } from '../../../contracts/host/boxState.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import type { AccountTracker } from '../../accounts/accountTracker.ts';
import { backendAccessForScope } from '../../accounts/backend/accountClients.ts';
import type { HostArea } from '../../hostArea.ts';
import type { BoxConnectionBroadcaster } from '../connection/connectionBroadcaster.ts';
import type { AccountEgressMode } from './accountEgressMode.ts';
import { createCommitRecord } from './commitRecord.ts';
import type { TunnelWiring } from './startTunnel.ts';
import type { EgressTunnelManager, TunnelWish } from './tunnelManager.ts';
import { type BoxConnection, boxConnectionOf } from './tunnelUrl.ts';

export interface EgressAreaDeps extends Pick<TunnelWiring, 'core' | 'access' | 'experiments'> {
  tracker: AccountTracker;
  connections: Pick<BoxConnectionBroadcaster, 'attach'>;
  /** Hears of each reconnect. */
  onBoxStream(listener: (isLive: boolean) => void): () => void;
  mode: AccountEgressMode;
}

const OFF: EgressTunnelStatus = { state: 'off', relayedStreams: 0, refusedPrivateSites: 0 };

/** The tunnel's switch. The tunnel itself loads once it is on or has a route to give back, and ends with its account. */
export function createEgressArea(deps: EgressAreaDeps): HostArea {
  const { core, tracker, mode } = deps;
  const { settings, emitToPages } = core;
  const { power } = core.runtime.system;
  const status = core.late.egressTunnelStatus;
  const record = createCommitRecord(settings);
  let connection: BoxConnection | null = null;
  let manager: EgressTunnelManager | undefined;
  let wasOn = false;
  let isDisposed = false;

  const wish = (): TunnelWish => {
    if (!mode.isAllowed()) return 'released';
    if (mode.isForcedOn() || settings.getEgressTunnelEnabled()) return 'on';
    return wasOn || settings.getEgressTunnelPreference() === false ? 'released' : 'off';
  };

  const start = async () => {
    const { startTunnel } = await import('./startTunnel.ts');
    const account = tracker.current();
    if (manager || !account || isDisposed) return;
    manager = startTunnel({
      ...deps,
      access: backendAccessForScope(deps.access, account.scope),
      record,
      isForcedByAdmin: mode.isForcedOn,
      onStatus: status.set,
    });
    manager.setBoxConnection(connection);
    followWish();
  };
  const stop = () => {
    manager?.dispose();
    manager = undefined;
    connection = null;
    wasOn = false;
    status.set(OFF);
  };
  const reported = (leg: string) => (error: unknown) => reportDesktopEdgeFailure('egress-tunnel', leg, error);
  const followWish = () => {
    if (!tracker.current()) return;
    const now = wish();
    wasOn ||= now === 'on';
    if (manager) manager.setWish(now);
    else if (now === 'on' || (now === 'released' && !record.isEmpty())) start().catch(reported('start'));
  };

  const stops = [
    status.subscribe(() => emitToPages('egress-tunnel-status-changed', status.get())),
    mode.subscribe(() => {
      emitToPages('egress-tunnel-forced-by-admin-changed', mode.isForcedOn());
      followWish();
    }),
    deps.connections.attach((descriptor) => {
      const next = descriptor && boxConnectionOf(descriptor, core.environment.devEgressTunnelPort);
      // Each command to the box resolves the connection anew, even if it stays the same.
      if (isDeepStrictEqual(next, connection)) return;
      connection = next;
      manager?.setBoxConnection(connection);
    }),
    deps.onBoxStream((isLive) => {
      if (isLive && connection) manager?.setBoxConnection(connection);
    }),
    tracker.follow(() => {
      mode.publish();
      followWish();
    }),
    power.on('resume', () => manager?.recheck('resume')),
    power.on('unlock', () => manager?.recheck('unlock')),
  ];

  return {
    name: 'egress-tunnel',
    handlers: [
      {
        getEgressTunnelEnabled: async () => settings.getEgressTunnelEnabled(),
        getEgressTunnelForcedByAdmin: async () => mode.isForcedOn(),
        getEgressTunnelStatus: async () => status.get(),
        async setEgressTunnelEnabled({ enabled }) {
          settings.setEgressTunnelEnabled(enabled);
          followWish();
          emitToPages('egress-tunnel-enabled-changed', enabled);
          return enabled;
        },
        claimEgressTunnel: async () => manager?.claim(),
      },
    ],
    noteAccountDeparted: stop,
    noteTeamChanged: null,
    dispose() {
      isDisposed = true;
      for (const end of stops) end();
      stop();
    },
  };
}
