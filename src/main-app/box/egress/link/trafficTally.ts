import type { EgressTunnelStatus } from '../../../../contracts/host/boxState.ts';
import type { Clock, Handle } from '../../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import type { PrivateRefusal } from '../destinations/destination.ts';
import type { TunnelEvent } from '../tunnelTelemetry.ts';

/** What went through the tunnel and what didn't. It outlives a client, so a new policy doesn't reset the counts. */
export interface TrafficTally extends Handle {
  counts(): Omit<EgressTunnelStatus, 'state'>;
  recordRelayed(): void;
  recordPrivateRefusal(host: string, refusal: PrivateRefusal): void;
}

const REPORT_DELAY_MS = 60_000;
const MOST_REFUSED_HOSTS = 500;

export function createTrafficTally(deps: {
  onChanged(): void;
  onLifecycle(event: TunnelEvent): void;
  clock: Clock;
}): TrafficTally {
  const refusedPrivateHosts = new Set<string>();
  const pendingRefusalReports = new Map<string, PrivateRefusal & { count: number }>();
  let relayedStreams = 0;
  let scheduledFlush: Handle | undefined;

  const flush = () => {
    scheduledFlush?.dispose();
    scheduledFlush = undefined;
    for (const report of pendingRefusalReports.values())
      deps.onLifecycle({ phase: 'refused_private', ...report });
    pendingRefusalReports.clear();
  };

  return {
    counts: () => ({ relayedStreams, refusedPrivateSites: refusedPrivateHosts.size }),
    recordRelayed() {
      relayedStreams += 1;
      deps.onChanged();
    },
    recordPrivateRefusal(host, { refusal, addressClass }) {
      const key = `${refusal}:${addressClass}`;
      const count = (pendingRefusalReports.get(key)?.count ?? 0) + 1;
      pendingRefusalReports.set(key, { refusal, addressClass, count });
      scheduledFlush ??= createDelayPolicy({
        name: 'egress-traffic-report',
        delayMs: REPORT_DELAY_MS,
        clock: deps.clock,
      }).arm(flush);

      const name = host.toLowerCase();
      if (refusal === 'policy_pending' || refusedPrivateHosts.has(name)) return;
      if (refusedPrivateHosts.size >= MOST_REFUSED_HOSTS) return;
      refusedPrivateHosts.add(name);
      deps.onChanged();
    },
    dispose: flush,
  };
}
