import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';

export function createBotMarketplaceStore(deps: HostReadDeps) {
  const { snapshots, load, heal, refresh, reset, dispose } = createHostResource(deps, {
    domain: 'marketplace',
    operation: 'listPublicBotMarketplace',
    read: () => deps.desktop.listPublicBotMarketplace(),
    freshMs: 5 * MINUTE_MS,
  });
  /** Reads what is missing or old, and tries again after a failure. */
  const preload = () => (snapshots.get().status === 'failed' ? heal() : load());
  return { snapshots, preload, retry: refresh, reset, dispose };
}
