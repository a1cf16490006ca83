import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';

/** Where the user's team reviews pull requests. */
export function createPrReviewStore(deps: HostReadDeps) {
  const { snapshots, load, refresh, heal, reset, dispose } = createHostResource(deps, {
    domain: 'pr_review',
    operation: 'getMivrenPrReviewPreferences',
    read: () => deps.desktop.getMivrenPrReviewPreferences(),
  });
  return { snapshots, load, refresh, noteReconnect: heal, reset, dispose };
}
