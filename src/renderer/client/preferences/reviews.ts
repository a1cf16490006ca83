import type { ReviewInstructions } from '../../../contracts/host/desktopSettings.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';

export function createAutoReviewInstructionsStore(deps: HostReadDeps) {
  const { desktop } = deps;
  const { snapshots, load, refresh, heal, write, reset, dispose } = createHostResource(deps, {
    domain: 'auto_review',
    operation: 'getAutoReviewInstructions',
    read: () => desktop.getAutoReviewInstructions(),
  });
  const setInstructions = (
    instructions: ReviewInstructions,
    save?: ArgsOf<'setAutoReviewInstructions'>['save'],
  ) => write(() => desktop.setAutoReviewInstructions({ instructions, ...(save && { save }) }));
  return { snapshots, load, refresh, setInstructions, noteReconnect: heal, reset, dispose };
}

/** Where the user's team reviews pull requests. */
export function createPrReviewStore(deps: HostReadDeps) {
  const { snapshots, load, refresh, heal, reset, dispose } = createHostResource(deps, {
    domain: 'pr_review',
    operation: 'getMivrenPrReviewPreferences',
    read: () => deps.desktop.getMivrenPrReviewPreferences(),
  });
  return { snapshots, load, refresh, noteReconnect: heal, reset, dispose };
}
