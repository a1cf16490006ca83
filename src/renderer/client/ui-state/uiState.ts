import type { Clock } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { withMember } from '../../../foundation/withMember.ts';
import { createNotice } from '../notices/notice.ts';
import type { PaneRequest } from '../shellActions.ts';
import { accountForm } from './accountRecord.ts';
import { createAccountState } from './accountState.ts';
import { layoutForm } from './layoutRecord.ts';
import { createLayoutState } from './layoutState.ts';
import { createPinnedAgents, type PinnedAgentsBox } from './pinnedAgents.ts';
import { createRecordSlice, type RecordSliceDeps, withOwnFields } from './recordSlice.ts';

export interface UiStateDeps extends RecordSliceDeps {
  pinnedAgentsBox: PinnedAgentsBox;
  /** Ticks the item of the application's menu. */
  mirrorUnreadFilterMenu(isChecked: boolean): void;
  isBoxAsleep: CellView<boolean>;
  /** A chat's own window. */
  isPopout: boolean;
  clock: Clock;
}

const ARRANGEMENT = [
  'sidebar',
  'easySidebarChoice',
  'isSidebarUnreadOnly',
  'infoPane',
  'threadSideBySideWidth',
  'tasksPlacement',
] as const;
/**
 * The pins are the box's, and the main window keeps the copy of them. Two windows may know different next steps, and
 * would correct each other's count without end.
 */
const ACCOUNT_ARRANGEMENT = [
  'infoPaneTabs',
  'nextStepCounts',
  'collapsedSectionIds',
  'pinnedAgentIds',
  'hasJoinedCachedPins',
  'arePinsUnsent',
] as const;

export type UiState = ReturnType<typeof createUiState>;

/** What the window's shell remembers between runs: for this computer, and for the account. */
export function createUiState(deps: UiStateDeps) {
  const sharedLayout = createRecordSlice(layoutForm, deps);
  const sharedAccount = createRecordSlice(accountForm, deps);
  const layoutSlice = deps.isPopout ? withOwnFields(sharedLayout, ARRANGEMENT) : sharedLayout;
  const accountSlice = deps.isPopout ? withOwnFields(sharedAccount, ACCOUNT_ARRANGEMENT) : sharedAccount;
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
    /** What the info pane is to show next. The pane clears this once it does. */
    infoPaneRequest,
    codingExpandedAgentIds: codingExpanded as CellView<ReadonlySet<string>>,
    setCodingExpanded: (agentId: string, isExpanded: boolean) =>
      codingExpanded.update((ids) => new Set(withMember(ids, agentId, isExpanded))),

    async restore(slot: string | null) {
      const isStale = restores.supersede();
      await Promise.all([layoutSlice.restore(null), slot === null || accountSlice.restore(slot)]);
      if (slot !== null && !isStale()) pins.begin();
    },
    resetAgentRefs,
    dispose() {
      stopMirroring();
      resetAgentRefs();
      layoutSlice.dispose();
      accountSlice.dispose();
      pins.dispose();
    },
  };
}
