import type { PersistedSliceName } from '../../../contracts/host/persistedSlices.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { sliceDescriptor } from '../persistence/sliceKeys.ts';
import type { SliceRead, SliceRegistry } from '../persistence/sliceRegistry.ts';
import { createSerialQueue } from '../serialQueue.ts';

/** Where the first versions kept the shell's state, each value under a key of its own. */
export type LegacyPersistence = Pick<Storage, 'getItem' | 'removeItem'>;

type Reader<T> = (stored: Record<string, unknown>) => T;

/** How a record is stored today, and how it once was. */
export interface RecordForm<T> {
  slice: PersistedSliceName;
  /** Gives the defaults for whatever is missing. */
  read: Reader<T>;
  olderReaders?: Readonly<Record<number, Reader<T>>>;
  toStored(record: T): unknown;
  legacyKeys: readonly string[];
  /** A key that isn't there has the empty text. */
  readLegacy(textOf: (key: string) => string): T;
}

/** A record in memory that is stored with each change. */
export interface RecordSlice<T> {
  record: CellView<T>;
  /** Changes stay in memory until a restore has succeeded: they must not replace what couldn't be read. */
  change(fields: Partial<T>): void;
  restore(slot: string | null): Promise<void>;
  isRestored(): boolean;
  reset(): void;
}

export interface RecordSliceDeps {
  registry: SliceRegistry;
  legacyPersistence: LegacyPersistence | null;
}

export function createRecordSlice<T>(form: RecordForm<T>, deps: RecordSliceDeps): RecordSlice<T> {
  const { registry, legacyPersistence: legacy } = deps;
  const { schemaVersion } = sliceDescriptor(form.slice);
  const handle = registry.register(form.slice);
  const queue = createSerialQueue('ui-state');
  const restores = createStaleGuard();
  const defaults = form.read({});
  const record = createCell(defaults, { name: form.slice });
  let restored: { slot: string | null; unwritten: T | null } | null = null;

  /** A drag changes a width many times while one write is under way. Only the newest value follows it. */
  const write = () => {
    const place = restored;
    if (!place) return;
    const isQueued = place.unwritten !== null;
    place.unwritten = record.get();
    if (isQueued) return;
    queue.post(async () => {
      const { unwritten } = place;
      place.unwritten = null;
      if (unwritten !== null) await handle.write(place.slot, form.toStored(unwritten));
    });
  };
  const removeLegacyKeys = () => {
    for (const key of form.legacyKeys) legacy?.removeItem(key);
  };

  const take = (slot: string | null, read: SliceRead) => {
    const apply = (value: T) => {
      restored = { slot, unwritten: null };
      record.set(value);
    };
    const discard = () => {
      queue.post(() => handle.clear(slot));
      apply(defaults);
    };
    if (read.kind === 'corrupt') return discard();
    if (read.kind === 'absent') {
      const migrated = form.readLegacy((key) => legacy?.getItem(key) ?? '');
      if (legacy && form.legacyKeys.some((key) => legacy.getItem(key) !== null))
        queue.post(() => handle.write(slot, form.toStored(migrated)).then(removeLegacyKeys));
      return apply(migrated);
    }
    const { schemaVersion: version, value } = read.envelope;
    const reader = version === schemaVersion ? form.read : form.olderReaders?.[version];
    if (!reader) return;
    read.receipt.classify(isUnknownRecord(value) ? 'ok' : 'corrupt');
    if (!isUnknownRecord(value)) return discard();
    apply(reader(value));
    if (version !== schemaVersion) write();
    removeLegacyKeys();
  };

  return {
    record,
    change(fields) {
      const before = record.get();
      record.set({ ...before, ...fields });
      if (record.get() !== before) write();
    },
    async restore(slot) {
      const isStale = restores.supersede();
      await queue.settled();
      // The registry has reported a failure.
      const read = await handle.read(slot).catch(() => null);
      if (read && !isStale()) take(slot, read);
    },
    isRestored: () => restored !== null,
    reset() {
      restores.invalidate();
      restored = null;
      record.set(defaults);
    },
  };
}
