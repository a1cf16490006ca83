import type { HistoryMode } from '../entrypointHandlers.ts';
import { type EntrypointLink, locationTextOf } from '../entrypointLink.ts';
import { removeTileset } from './closeTab.ts';
import { createPane } from './pane.ts';
import { type PaneNode, panesOf } from './paneTree.ts';
import type { TilesetRouteEntrypoint } from './tabRules.ts';
import { addRow, isShown, sameRoute, syncTiles, type TilesetContext } from './tilesetContext.ts';
import type { TilesetRow } from './tilesetRows.ts';

export interface CreateTilesetOptions {
  readonly paneId?: string | undefined;
  readonly name?: string;
  readonly open?: boolean;
}

/** Makes the tileset that a route link names, with one tab. False when that can't be. */
export function createTilesetAt(
  context: TilesetContext,
  routeLink: EntrypointLink,
  tab: EntrypointLink,
  { paneId, name, open = true }: CreateTilesetOptions = {},
): boolean {
  const { rows, rules } = context;
  const route = rules.routeAt(routeLink);
  const id = rules.tilesetIdOf(routeLink);
  if (!context.isReady() || !route || id === null || rows.live(id) || !rules.canBeTab(tab)) return false;
  if (route.tilesetRoute.rows === 'per-key' || route.tilesetRoute.minPanes > 1) return false;
  const panes = createPane({ id: paneId, tabs: [tab] });
  const layout = { id, name: name ?? nextName(context, 'Tileset'), panes, route: routeLink };
  place(context, { layout, focus: panes.id }, route);
  if (open) context.openRoute(routeLink, 'push');
  return true;
}

export interface TreeTilesetOptions {
  readonly route: TilesetRouteEntrypoint;
  readonly panes: PaneNode;
  readonly focus: string;
  /** The view that the panes were made from. */
  readonly source?: EntrypointLink | undefined;
  readonly name?: string;
  readonly key?: string;
  /** Without it, the tileset stays out of sight. */
  readonly open?: HistoryMode | undefined;
}

/** Gives panes a tileset of their own. Returns its id, or null when that can't be. */
export function createTilesetFromPanes(context: TilesetContext, options: TreeTilesetOptions): string | null {
  const { route, panes, focus, source, key, open, name = nextName(context, 'Split') } = options;
  const isKeyed = route.tilesetRoute.rows === 'per-key';
  if (!context.isReady() || isKeyed !== (key !== undefined)) return null;
  if (panesOf(panes).length < route.tilesetRoute.minPanes) return null;
  const link = context.rules.newRouteLink(route, (id) => context.rows.live(id) !== null, source);
  const id = link && locationTextOf(link);
  if (!link || id === null) return null;
  place(
    context,
    { layout: { id, name, panes, route: link, ...(key !== undefined && { key }) }, focus },
    route,
  );
  if (open) context.openRoute(link, open);
  return id;
}

const nextName = ({ rows }: TilesetContext, word: string) => `${word} ${rows.ids().length + 1}`;

function place(context: TilesetContext, row: TilesetRow, route: TilesetRouteEntrypoint): void {
  addRow(context, row);
  context.rows.focus(row.layout.id);
  closeSurplus(context, row.layout.id, route);
  syncTiles(context);
}

/** Hidden tilesets of a route beyond its limit close, the longest unseen first. */
function closeSurplus(context: TilesetContext, newId: string, route: TilesetRouteEntrypoint): void {
  const { maxRows } = route.tilesetRoute;
  if (maxRows === null) return;
  const { rows, store } = context;
  const siblings = rows.ids().flatMap((id) => {
    const row = rows.live(id);
    return row && sameRoute(row.layout.route, route) ? [row] : [];
  });
  const { surfaces } = store.getCanonicalSnapshot();
  const awaited = surfaces[route.surface]?.pending?.link;
  const isHeld = ({ layout }: TilesetRow) =>
    layout.id === newId ||
    isShown(context, layout.id) ||
    (awaited !== undefined && context.rules.tilesetIdOf(awaited) === layout.id);
  siblings
    .filter((row) => !isHeld(row))
    .sort((one, other) => context.lastShown(one.layout.id) - context.lastShown(other.layout.id))
    .slice(0, Math.max(0, siblings.length - maxRows))
    .forEach((row) => removeTileset(context, row));
}
