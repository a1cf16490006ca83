import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { isText } from '../../../foundation/validate/bounded.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { sessionOfThread } from '../activity/threadMarks.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import type { AgentRow } from '../roster/agentRow.ts';
import type { MainAgentStore } from '../roster/mainAgent.ts';
import type { RosterStore } from '../roster/rosterStore.ts';
import { chooseNextAgentAfterDeletion } from '../roster/nextAgentAfterDeletion.ts';
import type { UiStatePorts } from '../ui-state/uiStateModule.ts';
import { createOpener, type OpenerDeps, type SelectionOutcome } from './opener.ts';
import { reduceSelection, type SelectionState } from './reduceSelection.ts';

export interface SelectionStore {
  snapshots: CellView<SelectionState>;
  /** Without a `sessionId`, the Bot that is open already keeps its open thread; an empty one closes that. */
  select(agentId: string, thread?: { sessionId: string }): void;
  readCurrentAgentId(): string | null;
  readCurrentSessionId(): string;
  /** Changes with each `select` and each account, so that slow work can tell whether it still counts. */
  readSelectCount(): number;
  /** Whether the app has opened this conversation by itself, because it was open the last time. */
  isResumed(): boolean;
  waitForReady(agentId: string): Promise<SelectionOutcome>;
  restore(accountSlot: string | null): Promise<void>;
  connect(): void;
  noteReconnect(): void;
  reset(): void;
  dispose(): void;
}

export interface SelectionDeps extends OpenerDeps {
  roster: OpenerDeps['roster'] & Pick<RosterStore, 'isDeletedHere'>;
  mainAgent: Pick<MainAgentStore, 'snapshots'>;
  registry: SliceRegistry;
  sidebarOrder: UiStatePorts['sidebarOrder'];
  /** The one Bot of a window that shows no other. */
  onlyAgentId: string | null;
  /** The thread with which such a window opens. */
  firstTaskId?: string | null;
}

interface Remembered {
  agentId: string;
  /** Empty without an open thread. */
  sessionId: string;
}

/** It used to be the Bot's id alone. */
function parseRemembered(value: unknown): Remembered | null {
  const stored = isUnknownRecord(value) ? value : { agentId: value };
  const agentId = parseAgentId(stored.agentId);
  if (agentId === null) return null;
  return { agentId, sessionId: isText(stored.sessionId) ? stored.sessionId : '' };
}

const nothing: SelectionState = { currentAgentId: null, isLoadPending: false, currentSessionId: '' };

/** Which conversation the window shows. */
export function createSelectionStore(deps: SelectionDeps): SelectionStore {
  const { roster, mainAgent, registry, sidebarOrder, onlyAgentId, firstTaskId } = deps;
  const state = createCell(nothing, { name: 'selection' });
  const slice = createPersistedSlice({ registry, slice: 'selection', parse: parseRemembered });
  const opener = createOpener(deps);
  let restored: Remembered | null = null;
  let resumedAtSelectCount: number | null = null;
  let selectCount = 0;
  let showCount = 0;
  let isConnected = false;
  let opening: { agentId: string; outcome: Promise<SelectionOutcome> } | null = null;
  /** The last rows that showed the current Bot in the sidebar. Null for one that was opened from elsewhere. */
  let rowsWithCurrent: readonly AgentRow[] | null = null;

  const open = async (agentId: string, sessionId: string): Promise<SelectionOutcome> => {
    const own = ++showCount;
    const outcome = await opener.open(agentId, sessionId);
    if (own !== showCount) return 'superseded';
    state.update((before) => ({ ...before, isLoadPending: false }));
    followRoster();
    return outcome;
  };

  const show = (agentId: string | null, sessionId = '', { isMakeshift = false } = {}) => {
    rowsWithCurrent = null;
    if (agentId === null) {
      showCount++;
      opening = null;
      opener.close();
      return state.set(nothing);
    }
    if (onlyAgentId === null && !isMakeshift) slice.write({ agentId, sessionId });
    opening = { agentId, outcome: open(agentId, sessionId) };
    state.set({ currentAgentId: agentId, isLoadPending: true, currentSessionId: sessionId });
    followRoster();
  };

  const neighbourOf = (goneId: string, visibleIds: ReadonlySet<string>) => {
    if (!rowsWithCurrent) return null;
    const pointer = mainAgent.snapshots.get();
    return chooseNextAgentAfterDeletion({
      rows: rowsWithCurrent,
      deletedId: goneId,
      deletingIds: new Set(rowsWithCurrent.map(({ id }) => id).filter((id) => !visibleIds.has(id))),
      sidebarOrder,
      mainAgentId: pointer.kind === 'known' ? pointer.agentId : null,
    });
  };

  function followRoster() {
    if (!isConnected || onlyAgentId !== null) return;
    const snapshot = roster.snapshots.get();
    const { agents, agentsById, hasCompleteRoster, hasSettledSources, hasCompleteTemporalRoster } = snapshot;
    const before = state.get();
    const current = before.currentAgentId;
    const row = current === null ? undefined : agentsById.get(current);
    if (row && !row.isHiddenFromSidebar) rowsWithCurrent = agents.rows;
    // A hidden Bot that the user opened on purpose stays open.
    if (row && (!row.isHiddenFromSidebar || !rowsWithCurrent)) return;
    // A Bot that a source hasn't told of yet isn't gone, nor is one of a source that has failed.
    const isSettled = hasCompleteRoster && hasSettledSources;
    const isAllKnown = isSettled && hasCompleteTemporalRoster;
    if (current !== null && !row && !isAllKnown && !roster.isDeletedHere(current)) return;

    const shown = agents.rows.filter(({ isHiddenFromSidebar }) => !isHiddenFromSidebar);
    const ids = new Set(shown.map(({ id }) => id));
    const preferred = current === null ? agents.selectedId : neighbourOf(current, ids);
    // The server names no Bot as the last one in use, but a single one needs no choosing.
    const onlyShownId = isAllKnown && shown.length === 1 ? (shown[0]?.id ?? null) : null;
    const next = reduceSelection(before, {
      preferredId: preferred !== null && ids.has(preferred) ? preferred : onlyShownId,
      visible: { ids, firstVisibleId: sidebarOrder(shown)[0] ?? shown[0]?.id ?? null },
      restoration: {
        restoredSelectionId: restored?.agentId ?? null,
        isRosterComplete: restored === null || isSettled,
      },
    });
    // The remembered Bot may only be out of sight, and is the one to open the next time.
    const isMakeshift =
      restored !== null && !hasCompleteTemporalRoster && next.currentAgentId !== restored.agentId;
    const isResumed = current === null && next.currentAgentId === restored?.agentId;
    if (isResumed) resumedAtSelectCount = selectCount;
    if (next.currentAgentId !== current)
      show(next.currentAgentId, isResumed ? restored?.sessionId : '', { isMakeshift });
  }
  const stopFollowing = roster.snapshots.subscribe(followRoster);

  return {
    snapshots: state,
    select(agentId, thread) {
      selectCount++;
      const { currentAgentId, currentSessionId } = state.get();
      show(agentId, thread?.sessionId ?? (agentId === currentAgentId ? currentSessionId : ''));
    },
    readCurrentAgentId: () => state.get().currentAgentId,
    readCurrentSessionId: () => state.get().currentSessionId,
    readSelectCount: () => selectCount,
    isResumed: () => resumedAtSelectCount === selectCount,
    waitForReady: async (agentId) => (opening?.agentId === agentId ? opening.outcome : 'superseded'),
    async restore(accountSlot) {
      const own = selectCount;
      const remembered = await slice.restore(accountSlot);
      // Another account may have come meanwhile, and have restored its own.
      if (own === selectCount) restored = remembered;
    },
    connect() {
      isConnected = true;
      if (onlyAgentId === null) return followRoster();
      const agent = roster.snapshots.get().agentsById.get(onlyAgentId);
      show(onlyAgentId, firstTaskId ? sessionOfThread(agent, firstTaskId) : '');
    },
    noteReconnect: opener.announce,
    reset() {
      selectCount++;
      isConnected = false;
      restored = null;
      slice.reset();
      show(null);
    },
    dispose() {
      isConnected = false;
      stopFollowing();
      opener.dispose();
      slice.dispose();
    },
  };
}
