import type { Clock } from '../../../foundation/clock.ts';
import type { SnapshotCell } from '../../../foundation/resources/cell.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { createResource, type Resource } from '../../../foundation/resources/resource.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';

export interface KeyedResourceOptions<T> {
  name: string;
  /** `demand`: what nobody waits for mustn't wake a box. */
  read(key: string, signal: AbortSignal, demand: 'person' | 'background'): Promise<T>;
  /** `revalidate`: what was read is kept up to date. `watched`: only for as long as somebody watches it. */
  lifetime: 'revalidate' | 'watched';
  /** Its views show only when a person opens them, and that person waits for the first read. */
  isShownOnRequest?: boolean;
  unavailableCodes?: readonly string[];
  clock?: Clock;
}

/** Values by a key, such as a Bot's id, each read when it is first needed. */
export interface KeyedResource<T> {
  snapshotsFor(key: string): SnapshotCell<ReadState<T>>;
  refresh(key: string): void;
  /** Like `refresh`, for a person who waits for it. */
  retry(key: string): void;
  /** Reads what hasn't been read yet, and resolves when it is there. */
  load(key: string): Promise<void>;
  /** Resolves when the new read has landed. */
  reread(key: string): Promise<void>;
  /** Installs a value without reading. */
  replace(key: string, value: T): void;
  /** The value is gone. Asking for the key again gives what is there by then. */
  forget(key: string): void;
  /** The value has changed. It is read again when it is next needed, and the old one shows meanwhile. */
  expire(key: string): void;
  watch(key: string): () => void;
  /** Reads again what somebody follows. The rest is read when it is next needed. */
  refreshRead(): void;
  refreshWatched(): void;
  connect(): void;
  noteReconnect(): void;
  reset(): void;
  dispose(): void;
}

/**
 * A view that is scrolled out and in again needs no new read. After longer, a value that nobody watched may have
 * changed.
 */
const UNWATCHED_FRESH_MS = 10_000;

interface Entry<T> {
  resource: Resource<T>;
  watchers: number;
  wasWanted: boolean;
  isObserved: boolean;
}

export function createKeyedResource<T>(options: KeyedResourceOptions<T>): KeyedResource<T> {
  const { name, read, lifetime, isShownOnRequest = false, unavailableCodes, clock } = options;
  const entries = new Map<string, Entry<T>>();
  /** Keys whose next read a person waits for. */
  const awaited = new Set<string>();
  let isConnected = false;

  const loadFor = (demand: 'person' | 'background', key: string, entry: Entry<T>) => {
    entry.wasWanted = true;
    if (demand === 'person') awaited.add(key);
    const loading = entry.resource.load();
    // There may have been nothing to read.
    awaited.delete(key);
    return loading;
  };
  const want = (key: string, entry: Entry<T>) => {
    entry.wasWanted = true;
    const isOpened = isShownOnRequest && entry.isObserved;
    if (isConnected) void loadFor(isOpened ? 'person' : 'background', key, entry);
  };
  const entryOf = (key: string): Entry<T> => {
    const known = entries.get(key);
    if (known) return known;
    const entry: Entry<T> = {
      watchers: 0,
      wasWanted: false,
      isObserved: false,
      resource: createResource<T>({
        name,
        read: (signal) => read(key, signal, awaited.delete(key) ? 'person' : 'background'),
        quietRevalidation: { isSameValue: structuralEquals },
        ...(lifetime === 'watched' && { freshMs: UNWATCHED_FRESH_MS }),
        onObserved() {
          entry.isObserved = true;
          if (lifetime === 'revalidate') want(key, entry);
          return () => {
            entry.isObserved = false;
          };
        },
        ...(unavailableCodes && { unavailableCodes }),
        ...(clock && { clock }),
      }),
    };
    entries.set(key, entry);
    return entry;
  };
  const isFollowed = ({ isObserved, watchers }: Entry<T>) =>
    watchers > 0 || (isObserved && lifetime === 'revalidate');
  const refreshRead = () => {
    for (const entry of entries.values())
      if (entry.wasWanted && isFollowed(entry)) void entry.resource.refresh();
      else entry.resource.expire();
  };
  const refreshWatched = () => {
    for (const entry of entries.values()) if (entry.watchers > 0) void entry.resource.refresh();
  };
  const reread = (key: string) => {
    const entry = entryOf(key);
    entry.wasWanted = true;
    return entry.resource.refresh();
  };

  return {
    snapshotsFor: (key) => entryOf(key).resource.snapshots,
    refresh: (key) => void reread(key),
    retry(key) {
      awaited.add(key);
      void reread(key);
    },
    reread,
    load: (key) => loadFor('person', key, entryOf(key)),
    replace: (key, value) => entryOf(key).resource.ingest(value),
    forget(key) {
      const entry = entries.get(key);
      if (!entry) return;
      entry.wasWanted = false;
      entry.resource.reset();
      if (entry.isObserved && lifetime === 'revalidate') want(key, entry);
    },
    expire: (key) => entries.get(key)?.resource.expire(),
    watch(key) {
      const entry = entryOf(key);
      entry.watchers++;
      want(key, entry);
      let isWatching = true;
      return () => {
        if (isWatching) entry.watchers--;
        isWatching = false;
      };
    },
    refreshRead,
    refreshWatched,
    connect() {
      isConnected = true;
      for (const [key, entry] of entries) if (entry.wasWanted && isFollowed(entry)) want(key, entry);
    },
    noteReconnect: lifetime === 'revalidate' ? refreshRead : refreshWatched,
    reset() {
      isConnected = false;
      awaited.clear();
      for (const entry of entries.values()) entry.resource.reset();
    },
    dispose() {
      for (const entry of entries.values()) entry.resource.dispose();
      entries.clear();
    },
  };
}
