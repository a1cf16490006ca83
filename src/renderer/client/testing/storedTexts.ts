import type { ClientPersistenceStore } from '../persistence/persistenceStore.ts';
import { createSliceRegistry, type SliceRegistry } from '../persistence/sliceRegistry.ts';

/** What the host keeps for pages, in a map that outlives them. */
export const storeOver = (stored: Map<string, string>) =>
  ({
    read: async (key) => stored.get(key) ?? null,
    write: async (key, text) => void stored.set(key, text),
    remove: async (key) => void stored.delete(key),
    noteWritten() {},
    listKeys: async (prefix) => [...stored.keys()].filter((key) => key.startsWith(prefix)),
  }) satisfies Partial<ClientPersistenceStore>;

export const registryOver = (stored: Map<string, string>): SliceRegistry =>
  createSliceRegistry({ store: storeOver(stored), report() {} });

/** What the browser keeps for a tab or a site. */
export const storageOver = (texts: Map<string, string>) =>
  ({
    get length() {
      return texts.size;
    },
    key: (index: number) => [...texts.keys()][index] ?? null,
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => void texts.set(key, text),
    removeItem: (key: string) => void texts.delete(key),
  }) as Storage;
