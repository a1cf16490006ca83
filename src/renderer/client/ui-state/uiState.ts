import type { Clock } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { createNotice } from '../notices/notice.ts';
import type { PaneRequest } from '../shellActions.ts';
import { accountForm } from './accountRecord.ts';
import { createAccountState, withMember } from './accountState.ts';
import { layoutForm } from './layoutRecord.ts';
import { createLayoutState } from './layoutState.ts';
import { createPinnedAgents, type PinnedAgentsBox } from './pinnedAgents.ts';
import { createRecordSlice, type RecordSliceDeps } from './recordSlice.ts';

export interface UiStateDeps extends RecordSliceDeps {
  pinnedAgentsBox: PinnedAgentsBox;
  /** Ticks the item of the application's menu. */
  mirrorUnreadFilterMenu(isChecked: boolean): void;
  isBoxAsleep: CellView<boolean>;
  /** A chat's own window. */
  isPopout: boolean;
  clock: Clock;
}

export type UiState = ReturnType<typeof createUiState>;

/** What the window's shell remembers between runs: for this computer, and for the account. */
export function createUiState(deps: UiStateDeps) {
  const layoutSlice = createRecordSlice(layoutForm, deps);
  const accountSlice = createRecordSlice(accountForm, deps);
  const layout = createLayoutState(layoutSlice, deps.isPopout);
  const pinRefusal = createNotice<{ error: unknown }>('pin-refusal');
  const pins = createPinnedAgents({
    ...deps,
    box: deps.pinnedAgentsBox,
    account: accountSlice,
    onRefused: (error) => pinRefusal.raise({ error }),
  });
  const codingExpanded = createCell<ReadonlySet<string>>(new Set(), { name: 'coding-expanded' });
  const infoPaneRequest = createCell<PaneRequest | null>(null, { name: 'info-pane-request' });
  const restores = createStaleGuard();

  const mirrorUnreadFilter = () => deps.mirrorUnreadFilterMenu(layout.isSidebarUnreadOnly.get());
  const stopMirroring = layout.isSidebarUnreadOnly.subscribe(mirrorUnreadFilter);

  const resetAgentRefs = () => {
    restores.invalidate();
    accountSlice.reset();
    pins.reset();
    pinRefusal.dismiss();
    codingExpanded.set(new Set());
    infoPaneRequest.set(null);
  };

  return {
    ...layout,
    ...createAccountState(accountSlice),
    ...pins.members,
    /** A change of the pins that was taken back. */
    pinRefusal,
    /** Where the info pane is to turn. The pane empties it when it has. */
    infoPaneRequest,
    codingExpandedAgentIds: codingExpanded as CellView<ReadonlySet<string>>,
    setCodingExpanded: (agentId: string, isExpanded: boolean) =>
      codingExpanded.update((ids) => new Set(withMember(ids, agentId, isExpanded))),

    async restore(slot: string | null) {
      const isStale = restores.supersede();
      await Promise.all([
        layoutSlice.isRestored() || layoutSlice.restore(null),
        slot === null || accountSlice.restore(slot),
      ]);
      if (slot !== null && !isStale()) pins.begin();
    },
    resetAgentRefs,
    dispose() {
      stopMirroring();
      resetAgentRefs();
      layoutSlice.reset();
      layout.dispose();
      pins.dispose();
    },
  };
}
