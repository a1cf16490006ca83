import { type CellOptions, type CellView, createCell } from './cell.ts';

export interface DerivedCell<T> {
  snapshots: CellView<T>;
  dispose(): void;
}

/** A value that is computed from other cells. It stays the same object while the result says the same. */
export function deriveCell<T>(
  sources: readonly Pick<CellView<unknown>, 'subscribe'>[],
  compute: () => T,
  options?: CellOptions,
): DerivedCell<T> {
  const snapshots = createCell(compute(), options);
  const stops = sources.map((source) => source.subscribe(() => snapshots.set(compute())));
  return {
    snapshots,
    dispose() {
      for (const stop of stops) stop();
    },
  };
}
