import { useEffect, useMemo } from 'react';
import type { MemoryFact } from '../../../contracts/host/botMemories.ts';
import type { SharedMemories } from '../../../contracts/host/botReview.ts';
import type { ReadView } from '../reads/readView.tsx';
import { type KeyedStore, useKeyedStoreRead } from '../reads/useStoreRead.ts';
import { useClient } from '../useClient.tsx';
import { text } from './messages.ts';

// Only the lists' own words tell whose memories they are.
const OWN = { name: 'bot-user-memories', copy: text.memoriesFailed };
const SHARED = { name: 'bot-shared-memories', copy: text.memoriesFailed };

/** What the Bot remembers of the viewer alone. */
export function useOwnBotMemories(agentId: string): ReadView<readonly MemoryFact[]> {
  const { userBotMemoriesFor: snapshotsFor, refresh } = useClient().orvoBotMemories;
  const store = useMemo(() => ({ snapshotsFor, refresh }), [snapshotsFor, refresh]);
  useRefresh(store, agentId);
  return useKeyedStoreRead(OWN, agentId, store);
}

/** What the Bot has learned for everyone who uses it. */
export function useSharedBotMemories(agentId: string): ReadView<SharedMemories> {
  const { memoriesFor: snapshotsFor, refreshMemories: refresh } = useClient().botReview;
  const store = useMemo(() => ({ snapshotsFor, refresh }), [snapshotsFor, refresh]);
  useRefresh(store, agentId);
  return useKeyedStoreRead(SHARED, agentId, store);
}

const useRefresh = (store: Pick<KeyedStore<unknown>, 'refresh'>, agentId: string) =>
  useEffect(() => store.refresh(agentId), [store, agentId]);
