import type { CellView } from '../../../foundation/resources/cell.ts';

/** The same kind of read of several Bots, as one. */
export const allOf = <Value>(cells: readonly CellView<Value>[]): CellView<Value[]> => ({
  get: () => cells.map((cell) => cell.get()),
  subscribe(onChange) {
    const stops = cells.map((cell) => cell.subscribe(onChange));
    return () => {
      for (const stop of stops) stop();
    };
  },
});
