import type { CellView } from './cell.ts';

/**
 * One part of a cell's value. Subscribers hear only when that part changed, so `pick` must answer with a primitive
 * or with an object that the value holds, never with a new one.
 */
export const viewOf = <T, Part>(cell: CellView<T>, pick: (value: T) => Part): CellView<Part> => ({
  get: () => pick(cell.get()),
  subscribe(fn) {
    let heard = pick(cell.get());
    return cell.subscribe(() => {
      const part = pick(cell.get());
      if (Object.is(part, heard)) return;
      heard = part;
      fn();
    });
  },
});
