import { type KeyFilter, passesFilter } from '../../../contracts/host/persistenceFilter.ts';

/** Many entries that were read in one go. A key that was written since is looked up anew. */
export interface StagedEntries {
  fill(entries: ReadonlyMap<string, string>): void;
  noteWritten(key: string): void;
  /** The entries, when they can answer for the key. */
  entriesFor(key: string): ReadonlyMap<string, string> | null;
  /** All keys with this beginning, when the window holds them. */
  keysUnder(prefix: string): string[] | null;
}

export function createStagedEntries(filter: KeyFilter): StagedEntries {
  let entries: ReadonlyMap<string, string> | null = null;
  const written = new Set<string>();
  const covers = (prefix: string) =>
    passesFilter(prefix, filter) && !filter.exclude.some((excluded) => excluded.startsWith(prefix));

  return {
    fill(read) {
      entries = read;
    },
    noteWritten: (key) => void written.add(key),
    entriesFor: (key) => (!written.has(key) && passesFilter(key, filter) ? entries : null),
    keysUnder(prefix) {
      if (!entries || !covers(prefix) || [...written].some((key) => key.startsWith(prefix))) return null;
      return [...entries.keys()].filter((key) => key.startsWith(prefix));
    },
  };
}
