import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import type { LockView } from './lockState.ts';
import type { RebuildActions } from './rebuildActions.ts';

export type RebuildSurface = 'foreground' | 'background';

/** A rebuild that the user began in this window covers it; any other shows as a banner. */
export interface RebuildPresentationStore {
  snapshots: CellView<{ surface: RebuildSurface }>;
  continueInBackground(): void;
  restoreForeground(): void;
  /** After "Try again", the wait for the box stays in front. */
  holdReconnectDialogOnScreen(): void;
  dispose(): void;
}

export function createRebuildPresentationStore({
  actions,
  lock,
}: {
  actions: CellView<RebuildActions>;
  lock: CellView<LockView>;
}): RebuildPresentationStore {
  const snapshots = createCell<{ surface: RebuildSurface }>(
    { surface: 'background' },
    { name: 'rebuild-presentation' },
  );
  const show = (surface: RebuildSurface) => snapshots.set({ surface });
  let lastKind = lock.get().kind;
  const dispose = lock.subscribe(() => {
    const { kind } = lock.get();
    if (kind === lastKind) return;
    lastKind = kind;
    show(kind !== null && kind === actions.get().pendingKind ? 'foreground' : 'background');
  });
  return {
    snapshots,
    continueInBackground: () => show('background'),
    restoreForeground: () => show('foreground'),
    holdReconnectDialogOnScreen() {
      if (lock.get().kind === 'reconnecting') show('foreground');
    },
    dispose,
  };
}
