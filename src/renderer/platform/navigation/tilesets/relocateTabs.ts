import { locationTextOf } from '../entrypointLink.ts';
import type { HistoryEntry } from '../state/navigationState.ts';
import { indexOfTab } from './pane.ts';
import { findPane, paneHolding } from './paneTree.ts';
import { routeOfRow, type TilesetContext } from './tilesetContext.ts';
import type { TilesetRow } from './tilesetRows.ts';

/** A step of the history may remember a tab of a tileset that is gone. Then it leads to one that has or can take the tab. */
export function relocateTabs(
  context: TilesetContext,
  entry: HistoryEntry,
  previous: HistoryEntry | undefined,
): HistoryEntry {
  if (!context.isReady()) return entry;
  return Object.keys(entry.surfaces).reduce(
    (moved, surface) => relocateOn(context, surface, moved, previous),
    entry,
  );
}

function relocateOn(
  context: TilesetContext,
  surface: string,
  entry: HistoryEntry,
  previous: HistoryEntry | undefined,
): HistoryEntry {
  const { rows, rules } = context;
  const stack = entry.surfaces[surface] ?? [];
  const top = stack.at(-1);
  if (!top) return entry;
  const id = rules.tilesetIdOf(top);
  const remembered = id === null ? undefined : entry.tiles?.[id];
  const tab = id === null ? top : remembered && context.parse(remembered.tab);
  const route = tab && rules.routeOf(tab);
  if (!tab || tab.surface !== surface || !route || !rules.canBeTab(tab)) return entry;
  if (route.tilesetRoute.history === 'replace') return entry;
  // The tileset opens the tab again if it has to.
  if (id !== null && rows.live(id)) return entry;

  const before = previous?.surfaces[surface]?.at(-1);
  const beforeId = before ? rules.tilesetIdOf(before) : null;
  const ids = beforeId === null ? rows.ids() : [beforeId, ...rows.ids()];
  const all = ids
    .map((other) => rows.live(other))
    .filter((row): row is TilesetRow => row !== null && routeOfRow(context, row) === route);
  const target = all.find((row) => paneHolding(row.layout.panes, tab)) ?? all[0];
  const text = locationTextOf(tab);
  if (!target || text === null) return entry;
  const { layout, focus } = target;
  const pane = paneHolding(layout.panes, tab) ?? findPane(layout.panes, focus);
  if (!pane || !layout.route) return entry;
  const at = indexOfTab(pane, tab);
  const tile = { ...remembered, pane: pane.id, tab: text, index: at < 0 ? pane.tabs.length : at };
  const others = Object.entries(entry.tiles ?? {}).filter(([other]) => other !== id);
  return {
    ...entry,
    surfaces: { ...entry.surfaces, [surface]: [...stack.slice(0, -1), layout.route] },
    tiles: { ...Object.fromEntries(others), [layout.id]: tile },
  };
}
