import type { BoxHostPhase } from '../../../contracts/host/boxState.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createHostSetting, type HostReadDeps } from '../reads/hostReads.ts';

export interface BoxHostPhaseStore {
  snapshots: CellView<BoxHostPhase>;
  /** The count lets a failed call tell whether the box has come up since it began. */
  comingUp: CellView<{ isComingUp: boolean; cameUpCount: number }>;
  connect(): void;
  ingest(event: { phase: BoxHostPhase }): void;
  dispose(): void;
}

export function createBoxHostPhaseStore(deps: HostReadDeps): BoxHostPhaseStore {
  const phase = createHostSetting<BoxHostPhase>(deps, {
    domain: 'computer',
    operation: 'getBoxHostPhase',
    seed: 'settled',
    read: () => deps.desktop.getBoxHostPhase(),
  });
  const comingUp = createCell({ isComingUp: false, cameUpCount: 0 }, { name: 'box-coming-up' });
  const stopWatching = phase.snapshots.subscribe(() =>
    comingUp.update((before) => {
      const isComingUp = phase.snapshots.get() === 'waking';
      return { isComingUp, cameUpCount: before.cameUpCount + Number(before.isComingUp && !isComingUp) };
    }),
  );
  return {
    snapshots: phase.snapshots,
    comingUp,
    connect: () => void phase.connect(),
    ingest: (event) => phase.ingest(event.phase),
    dispose() {
      stopWatching();
      phase.dispose();
    },
  };
}
