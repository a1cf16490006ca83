import type { JsonRow } from './flatten.ts';

/** The drawn parts of a tree: rows, gaps in place of rows that aren't drawn, and the groups that hold both. */
export type JsonSlot =
  | { kind: 'row'; row: JsonRow }
  /** `id` is that of the first row in the gap. */
  | { kind: 'gap'; id: string; layoutUnits: number }
  /** The drawn descendants of a container, whose own row needn't be drawn. */
  | { kind: 'children'; id: string; slots: JsonSlot[] };

interface Group {
  /** -1 for the top level. */
  index: number;
  slots: JsonSlot[];
}

/** `rendered` holds indexes in rising order. */
export function buildJsonSlots(
  rows: readonly JsonRow[],
  rendered: readonly number[],
  layoutUnits: readonly number[],
): JsonSlot[] {
  const top: JsonSlot[] = [];
  const open: Group[] = [{ index: -1, slots: top }];
  let position = 0;

  const parentOf = (index: number) => rows[index]?.parentIndex ?? -1;

  /** The slots of a container. Opens the groups that lead to it. */
  function groupOf(container: number): JsonSlot[] {
    const toOpen: number[] = [];
    let at = container;
    while (!open.some(({ index }) => index === at)) {
      toOpen.push(at);
      at = parentOf(at);
    }
    while (open.at(-1)!.index !== at) open.pop();
    for (const index of toOpen.reverse()) {
      const group: Group = { index, slots: [] };
      open.at(-1)!.slots.push({ kind: 'children', id: rows[index]!.id, slots: group.slots });
      open.push(group);
    }
    return open.at(-1)!.slots;
  }

  function cover(end: number, container: number): void {
    let units = 0;
    for (let index = position; index < end; index++) units += layoutUnits[index] ?? 0;
    const first = rows[position];
    position = Math.max(position, end);
    if (first && units > 0) groupOf(container).push({ kind: 'gap', id: first.id, layoutUnits: units });
  }

  /** The rows may belong to several containers. Their gap goes into the innermost one that holds them all. */
  function coverRun(end: number): void {
    if (position >= end) return;
    let least = Infinity;
    for (let index = position; index < end; index++) least = Math.min(least, rows[index]!.depth);
    let container = parentOf(position);
    while (container !== -1 && rows[container]!.depth >= least) container = parentOf(container);
    cover(end, container);
  }

  for (const index of rendered) {
    const hidden: number[] = [];
    for (let at = parentOf(index); at >= position; at = parentOf(at)) hidden.push(at);
    for (const ancestor of hidden.reverse()) cover(ancestor + 1, parentOf(ancestor));
    coverRun(index);
    const row = rows[index];
    if (row) groupOf(row.parentIndex).push({ kind: 'row', row });
    position = index + 1;
  }
  coverRun(rows.length);
  return top;
}
