import { useEffect, useState } from 'react';
import type { PollingPolicy } from '../../foundation/timing/polling.ts';
import { type BoxPhase, boxPhaseOf } from '../client/box/boxStatus.ts';
import { useClient } from '../client/useClient.tsx';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';

export interface BoxReadiness {
  isReady: boolean;
  /** The phase of the box's computer. Null while nothing is known of it. */
  state: BoxPhase | null;
  /** How much of the computer has been downloaded. Null while no download runs. */
  pullPercent: number | null;
}

/** Wakes the user's box, and tells how far it is. */
export function useBoxReadiness(probe: PollingPolicy): BoxReadiness {
  const { firstRun, foreverBox } = useClient();
  const [isReady, setIsReady] = useState(false);
  const pullPercent = useStoreSelector(
    foreverBox.versionSnapshots,
    () => foreverBox.getMostRecentStatus()?.pull?.percent ?? null,
  );
  const state = useStoreSelector(foreverBox.versionSnapshots, () => {
    const status = foreverBox.getMostRecentStatus();
    return status && boxPhaseOf(status);
  });
  useEffect(() => {
    const run = probe.start(async () => {
      if (!(await firstRun.probeBox())) return;
      setIsReady(true);
      run.dispose();
    });
    return () => run.dispose();
  }, [probe, firstRun]);
  return { isReady, state, pullPercent };
}
