import type { AgentSidebarState } from '../../../contracts/coordinator/serverAgentState.ts';
import { type AgentRow, changeRow, isServerHosted } from './agentRow.ts';
import { mustAlwaysShow } from './teamFacts.ts';

/** Whether a Bot of the server is out of the sidebar, and as of when. The listings don't say. */
export interface HiddenRecord {
  isHidden: boolean;
  isRemoved?: boolean | undefined;
  stateUpdatedAt: number;
}

export interface ServerHiddenTracker {
  get(id: string): HiddenRecord | undefined;
  /** From the saved roster, so that a hidden Bot doesn't show until the backend has told of it. */
  restore(rows: Iterable<AgentRow>): void;
  ingest(id: string, state: AgentSidebarState): void;
  knownAt(id: string): number | undefined;
}

export function createServerHiddenTracker(): ServerHiddenTracker {
  const records = new Map<string, HiddenRecord>();
  return {
    get: (id) => records.get(id),
    restore(rows) {
      for (const row of rows)
        if (isServerHosted(row) && row.isHiddenFromSidebar && !records.has(row.id))
          records.set(row.id, { isHidden: true, isRemoved: row.isRemovedFromSidebar, stateUpdatedAt: 0 });
    },
    ingest(id, { isHiddenFromSidebar: isHidden, isRemovedFromSidebar, stateUpdatedAt = 0 }) {
      const known = records.get(id);
      if (known && stateUpdatedAt < known.stateUpdatedAt) return;
      const isRemoved = isHidden && (isRemovedFromSidebar ?? known?.isRemoved);
      records.set(id, { isHidden, isRemoved, stateUpdatedAt });
    },
    knownAt: (id) => records.get(id)?.stateUpdatedAt,
  };
}

export function withHidden(row: AgentRow, wish: Omit<HiddenRecord, 'stateUpdatedAt'>): AgentRow {
  const isHidden = wish.isHidden && !mustAlwaysShow(row);
  const isRemoved = isHidden && (wish.isRemoved ?? row.isRemovedFromSidebar);
  return changeRow(row, { isHiddenFromSidebar: isHidden, isRemovedFromSidebar: isRemoved || undefined }, [
    'isRemovedFromSidebar',
  ]);
}
