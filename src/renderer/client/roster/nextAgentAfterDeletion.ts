import type { AgentRow } from './agentRow.ts';

export interface DeletionFacts {
  rows: readonly AgentRow[];
  deletedId: string;
  /** All that are being deleted. */
  deletingIds: ReadonlySet<string>;
  /** The ids as the sidebar shows them. */
  sidebarOrder(rows: readonly AgentRow[]): readonly string[];
  mainAgentId: string | null;
}

/** The Bot to show instead of a deleted one: its neighbour, else the main Bot, else any. */
export function chooseNextAgentAfterDeletion(facts: DeletionFacts): string | null {
  const { rows, deletedId, deletingIds, sidebarOrder, mainAgentId } = facts;
  const candidates = rows.filter(({ id }) => id === deletedId || !deletingIds.has(id));
  const order = sidebarOrder(candidates.filter((row) => !row.isHiddenFromSidebar));
  const at = order.indexOf(deletedId);
  const neighbour = at < 0 ? undefined : (order[at + 1] ?? order[at - 1]);
  const others = candidates.map(({ id }) => id).filter((id) => id !== deletedId);
  const main = others.find((id) => id === mainAgentId);
  return neighbour ?? main ?? others[0] ?? null;
}
