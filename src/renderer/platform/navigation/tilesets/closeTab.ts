import { linksEqual } from '../entrypointLink.ts';
import { recordClosedTabs, type RemovedTab } from './closedTabs.ts';
import { emptyPaneOf, filterTabs, findPane, type PaneNode, panesOf, removeTabFromTree } from './paneTree.ts';
import { routeOfRow, syncTiles, type TilesetContext, writeRow } from './tilesetContext.ts';
import type { TabPlace, TilesetRow } from './tilesetRows.ts';

/** The user closes a tab. Its pane and its tileset close with their last tab. */
export function closeTab(context: TilesetContext, { tilesetId, paneId, index }: TabPlace): void {
  const row = context.rows.live(tilesetId);
  const pane = row && findPane(row.layout.panes, paneId);
  const tab = pane?.tabs[index];
  if (!row || !pane || !tab) return;
  const isRecent = routeOfRow(context, row)?.tilesetRoute.close === 'recent';
  const before = context.rows
    .activeOrder(tilesetId)
    .find((visit) => visit.pane === paneId && !linksEqual(visit.tab, tab));
  const next = isRecent ? before?.tab : undefined;
  context.nextRemovalCloses(tilesetId);
  settleRow(context, row, removeTabFromTree(row.layout.panes, { paneId, index, next }), [
    { pane: paneId, index, tab },
  ]);
  syncTiles(context, 'push');
}

/** Closes the tabs whose views can't be shown any more. Returns the tilesets that went with them. */
export function closeUnavailableTabs(context: TilesetContext): ReadonlySet<string> {
  const { rows, rules } = context;
  const gone = new Set<string>();
  for (const id of rows.ids()) {
    const row = rows.live(id);
    if (!row) continue;
    const removed = panesOf(row.layout.panes).flatMap((pane) =>
      pane.tabs.flatMap((tab, index) => (rules.canBeTab(tab) ? [] : [{ pane: pane.id, index, tab }])),
    );
    if (removed.length === 0) continue;
    settleRow(context, row, filterTabs(row.layout.panes, rules.canBeTab), removed);
    if (!rows.live(id)) gone.add(id);
  }
  syncTiles(context, 'replace');
  return gone;
}

export function removeTileset(context: TilesetContext, row: TilesetRow): void {
  const removed = panesOf(row.layout.panes).flatMap((pane) =>
    pane.tabs.map((tab, index) => ({ pane: pane.id, index, tab })),
  );
  recordClosedTabs(context, row, removed);
  context.rows.remove(row.layout.id);
}

/** A tileset that belongs to a key outlives its tabs. */
function settleRow(
  context: TilesetContext,
  row: TilesetRow,
  panes: PaneNode | null,
  removed: readonly RemovedTab[],
): void {
  recordClosedTabs(context, row, removed);
  const { layout, focus } = row;
  const left = panes ?? (layout.key === undefined ? null : emptyPaneOf(layout.panes));
  if (!left) return context.rows.remove(layout.id);
  const focused = findPane(left, focus) ?? panesOf(left)[0];
  writeRow(context, { layout: { ...layout, panes: left }, focus: focused?.id ?? focus });
}
