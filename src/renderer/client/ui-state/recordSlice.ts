import type { PersistedSliceName } from '../../../contracts/host/persistedSlices.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { captureError } from '../../platform/errorReports.ts';
import { createSharedValue, type SharedValue } from '../persistence/sharedValue.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';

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

/** A record that all windows change, field by field. */
export interface RecordSlice<T> extends Pick<SharedValue<T>, 'restore' | 'reset' | 'dispose'> {
  record: CellView<T>;
  /**
   * A change that depends on the record takes a function, since another window may have changed the record meanwhile.
   */
  change(fields: Partial<T> | ((record: T) => Partial<T>)): void;
}

export interface RecordSliceDeps {
  registry: SliceRegistry;
  legacyPersistence: LegacyPersistence | null;
}

export function createRecordSlice<T extends object>(
  form: RecordForm<T>,
  deps: RecordSliceDeps,
): RecordSlice<T> {
  const { registry, legacyPersistence: legacy } = deps;
  const ifRecord = (read: Reader<T>) => (stored: unknown) =>
    isUnknownRecord(stored) ? read(stored) : undefined;
  const olderReaders = Object.entries(form.olderReaders ?? {}).map(([version, read]) => [
    version,
    ifRecord(read),
  ]);
  const { snapshots, change, restore, reset, dispose } = createSharedValue<T>({
    registry,
    slice: form.slice,
    initial: form.read({}),
    parse: ifRecord(form.read),
    olderReaders: Object.fromEntries(olderReaders),
    toStored: form.toStored,
  });

  /** The old keys go once the record is there. */
  async function moveLegacy(slot: string | null): Promise<void> {
    if (!legacy || form.legacyKeys.every((key) => legacy.getItem(key) === null)) return;
    try {
      await registry
        .register(form.slice)
        .update(slot, (now) =>
          now.kind === 'absent'
            ? form.toStored(form.readLegacy((key) => legacy.getItem(key) ?? ''))
            : undefined,
        );
      for (const key of form.legacyKeys) legacy.removeItem(key);
    } catch (error) {
      captureError(error, { area: 'ui-state', level: 'warning' });
    }
  }

  return {
    record: snapshots,
    change: (fields) =>
      change((record) => ({ ...record, ...(typeof fields === 'function' ? fields(record) : fields) })),
    async restore(slot) {
      await moveLegacy(slot);
      await restore(slot);
    },
    reset,
    dispose,
  };
}

const pick = <T extends object>(fields: Partial<T>, isWanted: (name: keyof T) => boolean) =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => isWanted(name as keyof T))) as Partial<T>;

/**
 * For a chat's own window. These fields say how a window is arranged: here they begin as the main window has them, and
 * end with this one.
 */
export function withOwnFields<T extends object>(
  slice: RecordSlice<T>,
  names: readonly (keyof T)[],
): RecordSlice<T> {
  const own = createCell<Partial<T>>({});
  const isOwn = (name: keyof T) => names.includes(name);
  const record: CellView<T> = {
    get: () => ({ ...slice.record.get(), ...own.get() }),
    subscribe(fn) {
      const stops = [slice.record.subscribe(fn), own.subscribe(fn)];
      return () => stops.forEach((stop) => stop());
    },
  };
  return {
    record,
    change(fields) {
      const fieldsOf = (now: T) => (typeof fields === 'function' ? fields(now) : fields);
      const changed = pick(fieldsOf(record.get()), isOwn);
      own.update((before) => ({ ...before, ...changed }));
      slice.change((now) => pick(fieldsOf(now), (name) => !isOwn(name)));
    },
    async restore(slot) {
      await slice.restore(slot);
      own.update((before) => ({ ...pick(slice.record.get(), isOwn), ...before }));
    },
    reset() {
      own.set({});
      slice.reset();
    },
    dispose: slice.dispose,
  };
}
