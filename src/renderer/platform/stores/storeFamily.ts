import {
  type Cell,
  type CommitMode,
  createCell,
  type SnapshotCell,
} from '../../../foundation/resources/cell.ts';
import { type MemberRecord, type StoreFamilySpec, StoreFamilyTable } from './storeFamilyTable.ts';
import { StoreFamilyView } from './storeFamilyView.ts';

export interface StoreFamilyOptions<K, T> extends Partial<StoreFamilySpec<K, T>> {
  name?: string;
  initial(key: K): T;
}

/** A cell for each key, made when it is first asked for. */
export interface StoreFamily<K, T> {
  /** Changes when members come and go, not when one of them changes. */
  readonly snapshots: SnapshotCell<StoreFamilyView<K, T>>;
  member(key: K, mode?: CommitMode): Cell<T>;
  /** Whoever holds the cell keeps it, but the family makes a new one when it is asked again. */
  forget(key: K, mode?: CommitMode): void;
  dispose(): void;
}

export function createStoreFamily<K, T>(options: StoreFamilyOptions<K, T>): StoreFamily<K, T> {
  const { name, initial, ...spec } = options;
  const table = new StoreFamilyTable<K, T>({ textOf: textOfKey, forgetReleased: true, ...spec });
  const snapshots = createCell(new StoreFamilyView(table), { name });
  const publish = (mode?: CommitMode) => {
    table.generation++;
    snapshots.set(new StoreFamilyView(table), mode);
  };

  return {
    snapshots,
    member(key, mode) {
      const text = table.spec.textOf(key);
      const known = table.members.get(text);
      if (known?.inner) return known.inner.view;
      const view = createCell(initial(key), { name, onObserved: () => table.observed(record) });
      const record: MemberRecord<K, T> = known ?? table.add(key, text, { view });
      record.inner = { view };
      if (table.measures) view.measureWith(table.measures);
      publish(mode);
      return view;
    },
    forget(key, mode) {
      const record = table.members.get(table.spec.textOf(key));
      if (!record?.inner) return;
      record.inner = null;
      table.released(record);
      publish(mode);
    },
    dispose: () => table.dispose(),
  };
}

const textOfKey = (key: unknown) => (typeof key === 'string' ? key : JSON.stringify(key));
