import { type CellView, createCell } from '../../../foundation/resources/cell.ts';

/** The newest notice of one kind, until it is dismissed. */
export interface Notice<Facts> {
  /** `sequence` grows, so that the same facts raised again are a new notice. */
  snapshots: CellView<(Facts & { sequence: number }) | null>;
  raise(facts: Facts): void;
  dismiss(): void;
}

export function createNotice<Facts extends object>(name: string): Notice<Facts> {
  const snapshots = createCell<(Facts & { sequence: number }) | null>(null, { name });
  let sequence = 0;
  return {
    snapshots,
    raise: (facts) => snapshots.set({ ...facts, sequence: ++sequence }),
    dismiss: () => snapshots.set(null),
  };
}
