import { useCallback } from 'react';
import type { LibraryPin } from '../../../contracts/host/libraryPin.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';

const NO_PINS: readonly LibraryPin[] = [];

/** What is pinned in a Bot's library. */
export function useLibraryPin(agentId: string | null) {
  const { uiState, libraryPins } = useClient();
  const pinned = useStoreSelector(uiState.libraryPins, (pins) => pins.get(agentId ?? '') ?? NO_PINS);
  const isSettled = useStoreSelector(
    libraryPins.settled,
    (settled) => agentId === null || settled.has(agentId),
  );
  const retain = useCallback(
    () => (agentId === null ? () => {} : libraryPins.retain(agentId)),
    [libraryPins, agentId],
  );
  const setPinned = useCallback(
    async (pin: LibraryPin, isPinned: boolean) => {
      if (agentId !== null) await libraryPins.setPinned(agentId, pin, isPinned);
    },
    [libraryPins, agentId],
  );
  return { pinned, isSettled, retain, setPinned };
}
