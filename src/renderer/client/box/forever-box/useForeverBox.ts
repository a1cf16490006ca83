import { useEffect, useSyncExternalStore } from 'react';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { useClient } from '../../useClient.tsx';
import type { ForeverBoxSnapshot } from './boxRecord.ts';

function useRetained(boxIds: string): void {
  const { foreverBox } = useClient();
  useEffect(() => {
    const releases = listOf(boxIds).map(foreverBox.retain);
    return () => releases.forEach((release) => release());
  }, [foreverBox, boxIds]);
}

const listOf = (boxIds: string) => boxIds.split(',').filter(Boolean);

export function useForeverBox(boxId: string): ForeverBoxSnapshot {
  const { foreverBox } = useClient();
  useRetained(boxId);
  return useSyncExternalStore(foreverBox.versionSnapshots.subscribe, () => foreverBox.getStatus(boxId));
}

/** The ids are joined by commas, so that a list made while rendering doesn't retain its boxes anew. */
export function useForeverBoxStatuses(boxIds: string): readonly ForeverBoxSnapshot[] {
  const { foreverBox } = useClient();
  useRetained(boxIds);
  return useStoreSelector(foreverBox.versionSnapshots, () => listOf(boxIds).map(foreverBox.getStatus));
}
