import type { PersistedSliceName } from '../../../contracts/host/persistedSlices.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { rpcNullable, rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import { openWindowChannel } from '../transport/windowChannel.ts';
import { sliceDescriptor } from './sliceKeys.ts';
import type { SliceRead, SliceRegistry } from './sliceRegistry.ts';

/** Undefined for an invalid value. */
type Reader<T> = (stored: unknown) => T | undefined;
type Edit<T> = (value: T) => T;

/** A value that the user can change in any window. It is stored, and all windows show the same. */
export interface SharedValue<T> {
  snapshots: CellView<T>;
  /**
   * Takes an edit and not the new value, since another window may have changed the value meanwhile. The edit runs again
   * on what that window has stored, so running it twice must come to the same as once.
   */
  change(edit: Edit<T>): void;
  /** Changes made before this stay in memory, and are never stored. */
  restore(accountSlot: string | null): Promise<void>;
  /** Another account comes. What belongs to the computer stays. */
  reset(): void;
  dispose(): void;
}

export interface SharedValueOptions<T> {
  registry: SliceRegistry;
  slice: PersistedSliceName;
  /** Before anything is known. */
  initial: T;
  /** The value for an entry that isn't there; `initial` when left out. */
  empty?: T;
  parse: Reader<T>;
  /** For entries of earlier versions, which are written anew. One of a later version stays until the next change. */
  olderReaders?: Readonly<Record<number, Reader<T>>>;
  toStored?(value: T): unknown;
}

/** The entry of one account, or of the computer. */
interface Place<T> {
  slot: string | null;
  /** As it was last read or written. */
  stored: T;
  unwritten: readonly Edit<T>[];
  write(): Promise<void>;
  readAgain(): Promise<void>;
}

interface Reading<T> {
  value: T;
  state: 'good' | 'older' | 'damaged';
}

const news = rpcObject({ slot: rpcNullable(nonEmptyText) });

export function createSharedValue<T>(options: SharedValueOptions<T>): SharedValue<T> {
  const {
    registry,
    slice,
    initial,
    empty = initial,
    parse,
    olderReaders,
    toStored = (value) => value,
  } = options;
  const { schemaVersion, accountSensitive } = sliceDescriptor(slice);
  const handle = registry.register(slice);
  const cell = createCell(initial, { name: slice });
  let place: Place<T> | null = null;

  /** Null for an entry of a later version. */
  const interpret = (read: SliceRead): Reading<T> | null => {
    if (read.kind === 'absent') return { value: empty, state: 'good' };
    if (read.kind === 'corrupt') return { value: empty, state: 'damaged' };
    const { schemaVersion: version, value: stored } = read.envelope;
    const isOlder = version !== schemaVersion;
    const reader = isOlder ? olderReaders?.[version] : parse;
    if (!reader) return null;
    const value = reader(stored);
    return value === undefined
      ? { value: empty, state: 'damaged' }
      : { value, state: isOlder ? 'older' : 'good' };
  };
  const withEdits = (value: T, edits: readonly Edit<T>[]) =>
    edits.reduce((changed, edit) => edit(changed), value);
  const take = (own: Place<T>, stored: T) => {
    own.stored = stored;
    if (own === place) cell.set(withEdits(stored, own.unwritten));
  };

  const renewed = (now: SliceRead) => {
    const reading = interpret(now);
    if (reading?.state === 'damaged') return null;
    return reading?.state === 'older' ? toStored(reading.value) : undefined;
  };
  const readFirst = async (own: Place<T>) => {
    // The registry has reported a failure.
    const read = await handle.read(own.slot).catch(() => null);
    const reading = read && interpret(read);
    take(own, reading ? reading.value : empty);
    if (read?.kind === 'envelope' && reading)
      read.receipt.classify(reading.state === 'damaged' ? 'corrupt' : 'ok');
    if (reading && reading.state !== 'good') await handle.update(own.slot, renewed);
  };
  const readAgain = async (own: Place<T>) => {
    if (own !== place) return;
    const reading = interpret(await handle.read(own.slot));
    if (reading) take(own, reading.value);
  };
  const write = async (own: Place<T>) => {
    const edits = own.unwritten;
    // An earlier write has taken them along.
    if (edits.length === 0) return;
    let value = own.stored;
    try {
      await handle.update(own.slot, (now) => {
        const reading = interpret(now);
        value = withEdits(reading ? reading.value : own.stored, edits);
        return toStored(value);
      });
    } catch (error) {
      // The host refuses to read for an account that has left, however often it is asked.
      if (own !== place) own.unwritten = [];
      throw error;
    }
    own.unwritten = own.unwritten.slice(edits.length);
    take(own, value);
    windows.tell({ slot: own.slot });
  };

  const openPlace = (slot: string | null): Place<T> => {
    const own: Place<T> = {
      slot,
      stored: initial,
      unwritten: [],
      write: () => write(own),
      readAgain: () => readAgain(own),
    };
    return own;
  };

  const windows = openWindowChannel(slice, news, ({ slot }) => {
    handle.noteWrittenElsewhere(slot);
    if (place?.slot === slot) registry.shared.postUntilDone(place.readAgain);
  });
  const forget = () => {
    place = null;
    cell.set(initial);
  };

  return {
    snapshots: cell,
    change(edit) {
      const own = place;
      const before = cell.get();
      cell.update(edit);
      if (!own || cell.get() === before) return;
      own.unwritten = [...own.unwritten, edit];
      registry.shared.postUntilDone(own.write);
    },
    async restore(accountSlot) {
      const slot = accountSensitive ? accountSlot : null;
      if (accountSensitive && slot === null) return cell.set(empty);
      if (place?.slot !== slot) {
        place = openPlace(slot);
        cell.set(initial);
      }
      const own = place;
      await registry.shared.enqueue(() => (own === place ? readFirst(own) : undefined));
    },
    reset() {
      if (accountSensitive) forget();
    },
    dispose() {
      forget();
      windows.dispose();
    },
  };
}
