import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { captureError } from '../../platform/errorReports.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import type { RosterStore } from '../roster/rosterStore.ts';
import type { TranscriptStore } from '../transcript/transcriptStore.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import { reduceSelection, type SelectionState } from './reduceSelection.ts';

/** How opening a conversation ended. `superseded`: the user has gone on to another one. */
export type SelectionOutcome = 'ready' | 'failed' | 'superseded';

export interface SelectionStore {
  snapshots: CellView<SelectionState>;
  select(agentId: string): void;
  readCurrentAgentId(): string | null;
  readCurrentSessionId(): string;
  /** Changes with each choice, so that slow work can tell whether it still counts. */
  readSelectCount(): number;
  waitForReady(agentId: string): Promise<SelectionOutcome>;
  restore(accountSlot: string | null): Promise<void>;
  connect(): void;
  reset(): void;
  dispose(): void;
}

export interface SelectionDeps {
  roster: Pick<RosterStore, 'snapshots'>;
  transcript: Pick<TranscriptStore, 'hydrateFromOpen'>;
  source: Pick<CoordinatorSource, 'openAgentTail' | 'noteMountedAgent' | 'noteTranscriptOpened'>;
  registry: SliceRegistry;
  /** The one Bot of a window that shows no other. */
  onlyAgentId: string | null;
}

const nothing: SelectionState = { currentAgentId: null, isLoadPending: false, currentSessionId: '' };

/** Which conversation the window shows. */
export function createSelectionStore(deps: SelectionDeps): SelectionStore {
  const { roster, transcript, source, registry, onlyAgentId } = deps;
  const state = createCell(nothing, { name: 'selection' });
  const slice = createPersistedSlice({ registry, slice: 'selection', parse: parseAgentId });
  let restoredId: string | null = null;
  let selectCount = 0;
  let opening: { agentId: string; outcome: Promise<SelectionOutcome> } | null = null;

  const open = async (agentId: string): Promise<SelectionOutcome> => {
    const own = ++selectCount;
    const isCurrent = () => own === selectCount;
    const report = (error: unknown) => {
      if (isCurrent() && !(error instanceof ClientError)) captureError(error, { area: 'selection' });
    };
    source.noteMountedAgent({ id: agentId }).catch(report);
    let outcome: SelectionOutcome = 'ready';
    try {
      await transcript.hydrateFromOpen(agentId, (read) => source.openAgentTail(read));
      // Without it, nobody looks for what a Bot on the server has said meanwhile.
      if (isCurrent()) source.noteTranscriptOpened({ id: agentId }).catch(report);
    } catch (error) {
      report(error);
      outcome = 'failed';
    }
    if (!isCurrent()) return 'superseded';
    state.update((before) => ({ ...before, isLoadPending: false }));
    return outcome;
  };
  const show = (next: SelectionState) => {
    const { currentAgentId: agentId } = next;
    state.set(next);
    if (agentId === null) return;
    if (onlyAgentId === null) slice.write(agentId);
    opening = { agentId, outcome: open(agentId) };
  };

  const followRoster = () => {
    const { agents, hasCompleteRoster } = roster.snapshots.get();
    if (!hasCompleteRoster || onlyAgentId !== null) return;
    const shown = agents.rows.filter((row) => !row.isHiddenFromSidebar);
    const ids = new Set(shown.map(({ id }) => id));
    const before = state.get();
    const next = reduceSelection(before, {
      preferredId: agents.selectedId !== null && ids.has(agents.selectedId) ? agents.selectedId : null,
      visible: { ids, firstVisibleId: shown[0]?.id ?? null },
      isPending: true,
      restoration: { restoredSelectionId: restoredId, isRosterComplete: true },
    });
    if (next.currentAgentId !== before.currentAgentId)
      show({ ...next, isLoadPending: next.currentAgentId !== null });
  };
  const stopFollowing = roster.snapshots.subscribe(followRoster);

  return {
    snapshots: state,
    select(agentId) {
      const { currentAgentId, currentSessionId } = state.get();
      show({
        currentAgentId: agentId,
        isLoadPending: true,
        currentSessionId: agentId === currentAgentId ? currentSessionId : '',
      });
    },
    readCurrentAgentId: () => state.get().currentAgentId,
    readCurrentSessionId: () => state.get().currentSessionId,
    readSelectCount: () => selectCount,
    waitForReady: async (agentId) => (opening?.agentId === agentId ? opening.outcome : 'superseded'),
    async restore(accountSlot) {
      restoredId = await slice.restore(accountSlot);
    },
    connect() {
      if (onlyAgentId !== null) show({ ...nothing, currentAgentId: onlyAgentId, isLoadPending: true });
      else followRoster();
    },
    reset() {
      selectCount++;
      restoredId = null;
      opening = null;
      slice.reset();
      state.set(nothing);
    },
    dispose() {
      stopFollowing();
      slice.dispose();
    },
  };
}
