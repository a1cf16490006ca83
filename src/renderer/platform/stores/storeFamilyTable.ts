import type { Cell } from '../../../foundation/resources/cell.ts';
import type { StoreMeasures } from '../../../foundation/resources/storeMeasures.ts';

export interface ObservedMember<K, T> {
  key: K;
  text: string;
  member: Cell<T>;
}

export interface StoreFamilySpec<K, T> {
  /** What makes two keys the same. */
  textOf(key: K): string;
  /** Members of one group are forgotten together, when the last of them has been released. */
  groupOf?(key: K): string | undefined;
  forgetReleased?: boolean;
  onObserved?(observed: ObservedMember<K, T>): (() => void) | void;
}

export interface MemberRecord<K, T> {
  readonly key: K;
  readonly text: string;
  readonly seq: number;
  /** Null once the member was released. */
  inner: { view: Cell<T> } | null;
}

/** The books of a family: who belongs to it now, and in which order they came. */
export class StoreFamilyTable<K, T> {
  readonly spec: StoreFamilySpec<K, T>;
  readonly members = new Map<string, MemberRecord<K, T>>();
  /** May hold forgotten members until there are many. */
  order: MemberRecord<K, T>[] = [];
  generation = 0;
  seq = 0;
  forgotten = 0;
  measures: StoreMeasures | null = null;
  readonly groups: Map<string, MemberRecord<K, T>[]> | null;

  constructor(spec: StoreFamilySpec<K, T>) {
    this.spec = spec;
    this.groups = spec.forgetReleased ? new Map() : null;
  }

  add(key: K, text: string, member: { view: Cell<T> }): MemberRecord<K, T> {
    const record = { key, text, seq: this.seq++, inner: member };
    this.members.set(text, record);
    this.order.push(record);
    const group = this.spec.groupOf?.(key);
    const companions = group === undefined ? undefined : this.groups?.get(group);
    if (companions) companions.push(record);
    else if (group !== undefined) this.groups?.set(group, [record]);
    return record;
  }

  isForgotten(record: MemberRecord<K, T>): boolean {
    return record.inner === null && this.members.get(record.text) !== record;
  }

  released(record: MemberRecord<K, T>): void {
    if (!this.groups) return;
    const group = this.spec.groupOf?.(record.key);
    if (group === undefined) return this.forget([record]);
    const records = this.groups.get(group);
    if (!records || records.some(({ inner }) => inner !== null)) return;
    this.groups.delete(group);
    this.forget(records);
  }

  observed({ key, text, inner }: MemberRecord<K, T>): (() => void) | void {
    if (inner) return this.spec.onObserved?.({ key, text, member: inner.view });
  }

  publishedOrder(): MemberRecord<K, T>[] {
    if (this.forgotten > 0 && this.forgotten * 2 >= this.order.length) {
      // Earlier views keep the list that they were given.
      this.order = this.order.filter((record) => !this.isForgotten(record));
      this.forgotten = 0;
    }
    return this.order;
  }

  forget(records: readonly MemberRecord<K, T>[]): void {
    for (const record of records) {
      if (this.members.get(record.text) !== record) continue;
      this.members.delete(record.text);
      this.forgotten++;
    }
  }

  measureWith(measures: StoreMeasures): void {
    this.measures = measures;
    for (const { inner } of this.members.values()) inner?.view.measureWith(measures);
  }

  dispose(): void {
    const records = [...this.members.values()];
    for (const record of records) record.inner = null;
    this.groups?.clear();
    this.forget(records);
  }
}
