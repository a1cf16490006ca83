import type { Cell } from '../../../foundation/resources/cell.ts';
import type { MemberRecord, StoreFamilyTable } from './storeFamilyTable.ts';

export interface MemberInspection<K, T> {
  key: K;
  text: string;
  seq: number;
  isLive: boolean;
  state: T | null;
}

/** Who belonged to a family when it published. It costs the same however many they are. */
export class StoreFamilyView<K, T> {
  readonly kind = 'store-family';
  readonly table: StoreFamilyTable<K, T>;
  readonly order: readonly MemberRecord<K, T>[];
  readonly length: number;
  readonly seqLimit: number;
  readonly generation: number;

  constructor(table: StoreFamilyTable<K, T>) {
    this.table = table;
    this.order = table.publishedOrder();
    this.length = this.order.length;
    this.seqLimit = table.seq;
    this.generation = table.generation;
  }

  get size(): number {
    return this.table.groups ? this.members().length : this.length;
  }

  held(key: K): MemberRecord<K, T> | undefined {
    const record = this.table.members.get(this.text(key));
    return record && record.seq < this.seqLimit ? record : undefined;
  }

  members(): readonly MemberRecord<K, T>[] {
    const published = this.order.slice(0, this.length);
    return this.table.groups ? published.filter((record) => !this.table.isForgotten(record)) : published;
  }

  has(key: K): boolean {
    return this.held(key) !== undefined;
  }

  peek(key: K): Cell<T> | null {
    return this.held(key)?.inner?.view ?? null;
  }

  state(key: K): T | null {
    return this.peek(key)?.get() ?? null;
  }

  keys(): K[] {
    return this.members().map(({ key }) => key);
  }

  text(key: K): string {
    return this.table.spec.textOf(key);
  }

  inspect(): MemberInspection<K, T>[] {
    return this.members().map(({ key, text, seq, inner }) => ({
      key,
      text,
      seq,
      isLive: inner !== null,
      state: inner?.view.get() ?? null,
    }));
  }
}
