import type { GeometryRow, PositionIndex } from '../layout/types.ts';

export interface FoundRow {
  index: number;
  row: GeometryRow;
}

/** A frame's writable view of the rows. */
export interface RowWriter {
  lookup(rowId: string): FoundRow | undefined;
  write(index: number, row: GeometryRow): void;
}

/** Copies the list at the first write, and notes from which row on the offsets must be summed again. */
export function createRowWriter(first: readonly GeometryRow[], positions: PositionIndex) {
  let base = first;
  let copy: GeometryRow[] | undefined;
  let changedFrom = Infinity;
  const rows = (): readonly GeometryRow[] => copy ?? base;
  return {
    rows,
    changedFrom: () => changedFrom,
    lookup(rowId: string): FoundRow | undefined {
      const index = positions.indexOf(rowId) ?? -1;
      const row = rows()[index];
      return row?.rowId === rowId ? { index, row } : undefined;
    },
    write(index: number, row: GeometryRow): void {
      copy ??= base.slice();
      const old = copy[index];
      if (old?.heightPx !== row.heightPx || old.gapAfterPx !== row.gapAfterPx)
        changedFrom = Math.min(changedFrom, index);
      copy[index] = row;
    },
    replace(next: readonly GeometryRow[], from: number): void {
      base = next;
      copy = undefined;
      changedFrom = Math.min(changedFrom, from);
    },
  };
}
