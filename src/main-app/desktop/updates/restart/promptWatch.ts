import type { PersistedSliceName } from '../../../../contracts/host/persistedSlices.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import { MINUTE_MS } from '../../../../foundation/timing/durations.ts';
import type { ClientPersistenceStore } from '../../clientPersistence.ts';

/** A prompt that has waited for longer waits for the network or for the user, and outlives a restart. */
const ON_ITS_WAY_MS = 2 * MINUTE_MS;
const JOURNAL: PersistedSliceName = 'send-journal';

export interface PromptWatch {
  store: ClientPersistenceStore;
  isSending(): boolean;
}

/** Pages store each prompt until it stands in the conversation, so its file tells whether it is on its way. */
export function watchPrompts(store: ClientPersistenceStore, clock: Clock): PromptWatch {
  const writtenAtMs = new Map<string, number>();
  return {
    store: {
      ...store,
      write(key, value) {
        if (key.includes(`/${JOURNAL}/`)) writtenAtMs.set(key, clock.monotonicNow());
        return store.write(key, value);
      },
      remove(key) {
        writtenAtMs.delete(key);
        return store.remove(key);
      },
    },
    isSending: () =>
      Array.from(writtenAtMs.values()).some((atMs) => clock.monotonicNow() - atMs < ON_ITS_WAY_MS),
  };
}
