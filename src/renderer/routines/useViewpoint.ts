import { useEffect } from 'react';
import { shownValue } from '../../foundation/resources/readState.ts';
import { useClient } from '../client/useClient.tsx';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { useNowMs } from '../platform/timing/useNowMs.ts';
import type { Viewpoint } from './schedule/describeSchedule.ts';

/** Now, in the zone that the user's Bots were told. */
export function useViewpoint(): Viewpoint {
  const { timeZone } = useClient();
  useEffect(() => void timeZone.load(), [timeZone]);
  return viewpointAt(useNowMs(), useStoreSelector(timeZone.snapshots, shownValue));
}

export const viewpointAt = (
  referenceMs: number,
  known: { override?: string | null; detected?: string | null } | null | undefined,
): Viewpoint => ({
  referenceMs,
  timeZone: known?.override ?? known?.detected ?? new Intl.DateTimeFormat().resolvedOptions().timeZone,
});
