import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import type { LockView } from './lockState.ts';
import type { RebuildActions } from './rebuildActions.ts';
import type { UpdateRefusal } from './updateRefusals.ts';

export interface UpdateRefusalStore {
  /** Shown until it goes away, changes, or an update begins. */
  refusalSnapshots: CellView<UpdateRefusal | null>;
  reset(): void;
  dispose(): void;
}

export function updateRefusalStore({
  actions,
  lock,
}: {
  actions: CellView<RebuildActions>;
  lock: CellView<LockView>;
}): UpdateRefusalStore {
  const shown = createCell<UpdateRefusal | null>(null, { name: 'update-refusal' });
  let lastShown: UpdateRefusal | null = null;
  let lastKind = lock.get().kind;
  const stops = [
    actions.subscribe(() => {
      const { updateRefusal } = actions.get();
      if (!structuralEquals(updateRefusal, lastShown)) shown.set((lastShown = updateRefusal));
    }),
    lock.subscribe(() => {
      const { kind } = lock.get();
      if (kind === 'update' && lastKind !== 'update') shown.set(null);
      lastKind = kind;
    }),
  ];
  return {
    refusalSnapshots: shown,
    reset() {
      lastShown = null;
      lastKind = lock.get().kind;
      shown.set(null);
    },
    dispose: () => stops.forEach((stop) => stop()),
  };
}
