import { useCallback, useMemo, useSyncExternalStore } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import type { PaletteItem } from './items.ts';

/** What can be installed, read when the first letter is typed. */
export function usePluginItems(isWanted: boolean): PaletteItem[] {
  const { catalogSnapshots } = useClient().mcp;
  const subscribe = useCallback(
    // To follow the catalogue is to read it.
    (notify: () => void) => (isWanted ? catalogSnapshots.subscribe(notify) : () => {}),
    [catalogSnapshots, isWanted],
  );
  const state = useSyncExternalStore(subscribe, catalogSnapshots.get);
  return useMemo(
    () => (isWanted ? (shownValue(state)?.plugins ?? []) : []).map((plugin) => ({ kind: 'plugin', plugin })),
    [isWanted, state],
  );
}
