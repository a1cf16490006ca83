import type { AgentRow } from '../../client/roster/agentRow.ts';

/** The pinned Bots, then the others as the roster has them, and last those that the sidebar hides. */
export function agentsInPaletteOrder(rows: readonly AgentRow[], pinnedIds: readonly string[]): AgentRow[] {
  const pins = new Set(pinnedIds);
  const {
    pinned = [],
    listed = [],
    hidden = [],
  } = Object.groupBy(rows, (row) =>
    row.isHiddenFromSidebar ? 'hidden' : pins.has(row.id) ? 'pinned' : 'listed',
  );
  return [...pinned.sort((a, b) => pinnedIds.indexOf(a.id) - pinnedIds.indexOf(b.id)), ...listed, ...hidden];
}
