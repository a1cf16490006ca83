import { useEffect } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import type { CanvasPageTarget } from './useCanvasPage.ts';

/** How many runs its Bot had completed when each canvas was last asked for. */
const runsWhenAsked = new WeakMap<object, number>();

/**
 * No event tells that a Bot has deleted a canvas. So this asks once the Bot has finished its work, or when the user
 * scrolls back to the canvas later.
 */
export function useIsCanvasDeleted({ locator, agentId }: CanvasPageTarget): boolean {
  const { canvasShare, completedRunCounts } = useClient();
  const { state, refresh } = canvasShare.handleFor(locator);
  const runs = useStoreSelector(completedRunCounts.snapshots, (counts) => counts.get(agentId ?? '') ?? 0);
  useEffect(() => {
    const runsBefore = runsWhenAsked.get(state) ?? runs;
    runsWhenAsked.set(state, runs);
    if (runs !== runsBefore) void refresh();
  }, [runs, state, refresh]);
  return useStoreSelector(state, (read) => shownValue(read)?.deleted === true);
}
