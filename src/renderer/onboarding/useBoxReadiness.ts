import { useEffect, useState } from 'react';
import type { PollingPolicy } from '../../foundation/timing/polling.ts';
import { useClient } from '../client/useClient.tsx';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';

export interface BoxReadiness {
  isReady: boolean;
  /** How much of the computer has been fetched. Null while nothing is. */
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
  useEffect(() => {
    const run = probe.start(async () => {
      if (!(await firstRun.probeBox())) return;
      setIsReady(true);
      run.dispose();
    });
    return () => run.dispose();
  }, [probe, firstRun]);
  return { isReady, pullPercent };
}
