import { activateTab } from './activateTab.ts';
import { createTilesetAt } from './createTileset.ts';
import { indexOfTab } from './pane.ts';
import { findPane, openTabInTree, paneHolding } from './paneTree.ts';
import {
  routeOfRow,
  showTileset,
  shownRows,
  syncTiles,
  type TilesetContext,
  writeRow,
} from './tilesetContext.ts';
import type { ClosedTabEntry, TilesetRow } from './tilesetRows.ts';

/** Brings back the tab that was closed last. Without `tilesets`, those in sight count. */
export function reopenClosedTab(
  context: TilesetContext,
  { tilesets }: { tilesets?: readonly string[] } = {},
): boolean {
  const { rows, rules } = context;
  const asked = tilesets ?? shownRows(context).map(({ layout }) => layout.id);
  const passed = new Set<ClosedTabEntry>();
  const drop = (entries: ReadonlySet<ClosedTabEntry>) =>
    rows.setClosed(rows.closed().filter((entry) => !entries.has(entry)));

  for (const entry of rows.closed().toReversed()) {
    if (!asked.includes(entry.tilesetId) || !rules.canBeTab(entry.tab)) continue;
    const row = rows.live(entry.tilesetId);
    if (!row) {
      const { route, tab, pane } = entry;
      if (!route || !createTilesetAt(context, route, tab, { paneId: pane })) continue;
      drop(passed.add(entry));
      return true;
    }
    const holder = paneHolding(row.layout.panes, entry.tab);
    if (holder && routeOfRow(context, row)?.tilesetRoute.reopen?.existing !== 'activate') {
      passed.add(entry);
      continue;
    }
    drop(passed.add(entry));
    if (holder) {
      const place = { tilesetId: entry.tilesetId, paneId: holder.id, index: indexOfTab(holder, entry.tab) };
      activateTab(context, place, { history: 'push', show: true });
    } else putBack(context, row, entry);
    return true;
  }
  drop(passed);
  return false;
}

function putBack(context: TilesetContext, row: TilesetRow, { pane, index, tab }: ClosedTabEntry): void {
  const { layout, focus } = row;
  const target = findPane(layout.panes, pane) ? pane : focus;
  const panes = openTabInTree(layout.panes, { paneId: target, tab, index });
  const next = { layout: { ...layout, panes }, focus: target };
  context.rows.focus(layout.id);
  writeRow(context, next);
  syncTiles(context, 'push');
  showTileset(context, next, 'push');
}
