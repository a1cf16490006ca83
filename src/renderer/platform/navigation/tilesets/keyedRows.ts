import type { EntrypointCatalog } from '../entrypointCatalog.ts';
import { type EntrypointLink, linksEqual } from '../entrypointLink.ts';
import { followedLink } from '../state/followKeys.ts';
import { recordedUnder } from './closedTabs.ts';
import { createTilesetFromPanes } from './createTileset.ts';
import { type OpenAsTabOptions, openInRow, revealTab } from './openInRow.ts';
import { activeTab, createPane, openTabInPane } from './pane.ts';
import { findPane, openTabInTree, paneHolding, tabsOf, updatePane } from './paneTree.ts';
import type { TilesetRouteEntrypoint } from './tabRules.ts';
import {
  routeOfRow,
  sameRoute,
  showTileset,
  syncTiles,
  type TilesetContext,
  writeRow,
} from './tilesetContext.ts';
import type { TilesetRow } from './tilesetRows.ts';

/** A surface that follows another one can keep a tileset for each key. Says which surfaces do, or why they can't. */
export function perKeyRoutesOf({
  entrypoints,
  surfaces,
}: EntrypointCatalog): ReadonlyMap<string, TilesetRouteEntrypoint> {
  const routes = new Map<string, TilesetRouteEntrypoint>();
  for (const entrypoint of entrypoints) {
    const { id, surface, tilesetRoute } = entrypoint;
    if (tilesetRoute?.rows !== 'per-key') continue;
    if (!Object.hasOwn(surfaces.follow, surface))
      throw new TypeError(
        `Tileset route "${id}" declares rows: "per-key" on slot "${surface}", which follows no slot; declare the slot with declareSurfaces({ … }, { follow })`,
      );
    const first = routes.get(surface);
    if (first)
      throw new TypeError(
        `Slot "${surface}" holds two per-key tileset routes, "${first.id}" and "${id}"; a followed slot holds at most one`,
      );
    routes.set(surface, entrypoint as TilesetRouteEntrypoint);
  }
  return routes;
}

const keyedRow = ({ rows }: TilesetContext, route: TilesetRouteEntrypoint, key: string): TilesetRow | null =>
  rows
    .ids()
    .map((id) => rows.live(id))
    .find((row) => row?.layout.key === key && sameRoute(row.layout.route, route)) ?? null;

const currentKey = ({ store }: TilesetContext, surface: string): string | null =>
  store.getCanonicalSnapshot().followKeys[surface] ?? null;

/** A link to the route itself means the tileset of what is being followed. */
export function showKeyedRow(
  context: TilesetContext,
  link: EntrypointLink,
  { key = currentKey(context, link.surface) ?? undefined, history = 'push' }: OpenAsTabOptions,
): boolean {
  const route = context.rules.routeAt(link);
  if (route?.tilesetRoute.rows !== 'per-key' || key === undefined) return false;
  const row = keyedRow(context, route, key);
  if (!row?.layout.route || linksEqual(row.layout.route, link)) return false;
  showTileset(context, row, history);
  return true;
}

export function openInKeyedRow(
  context: TilesetContext,
  route: TilesetRouteEntrypoint,
  link: EntrypointLink,
  options: OpenAsTabOptions,
): boolean {
  const current = currentKey(context, route.surface);
  const { key = current, preview, paneId, activate = true, history = 'push', reveal } = options;
  if (key === null) return false;
  const row = keyedRow(context, route, key);
  const isInSight = key === current;
  if (!row) {
    const pane = createPane({ id: paneId, tabs: [link], preview });
    const open = isInSight && activate ? history : undefined;
    return createTilesetFromPanes(context, { route, panes: pane, focus: pane.id, key, open }) !== null;
  }
  const isThere = paneHolding(row.layout.panes, link) !== null;
  if ((reveal ?? route.tilesetRoute.reveal) === 'existing' && isThere)
    revealTab(context, row, link, { ...options, show: false });
  else openInRow(context, row, link, options);
  if (isInSight && activate) showTileset(context, row, history);
  return true;
}

/** Tilesets without tabs are kept only while their key is followed. */
export function closeGoneKeyedRows(context: TilesetContext): void {
  const { rows } = context;
  for (const id of rows.ids()) {
    const row = rows.live(id);
    const surface = row?.layout.route?.surface;
    if (!row || surface === undefined || row.layout.key === undefined) continue;
    const isGone = tabsOf(row.layout.panes).length === 0 && row.layout.key !== currentKey(context, surface);
    if (isGone) rows.remove(id);
  }
}

/** To be called when what was followed gets another key, such as a draft that was saved. */
export function changeFollowKey(
  context: TilesetContext,
  route: TilesetRouteEntrypoint,
  { from, to }: { from: string; to: string },
): void {
  if (from === to) return;
  const { surface } = route;
  const { rows, store } = context;
  const [old, kept] = [keyedRow(context, route, from), keyedRow(context, route, to)];
  if (!old || !kept) {
    if (old) rows.write({ ...old, layout: { ...old.layout, key: to } });
    return store.dispatch({ kind: 'rekey', surface, from, to });
  }
  writeRow(context, joined(old, kept, { activates: currentKey(context, surface) === from }));
  const max = routeOfRow(context, kept)?.tilesetRoute.reopen?.max ?? 0;
  rows.setClosed(recordedUnder(rows.closed(), { from: old.layout.id, to: kept.layout, max }));
  const followed = followedLink(store.getCanonicalSnapshot().follow[surface], from);
  const isCarried = followed && old.layout.route && linksEqual(followed, old.layout.route);
  const carried = isCarried ? { carried: kept.layout.route ?? null } : {};
  store.dispatch({ kind: 'rekey', surface, from, to, ...carried });
  rows.remove(old.layout.id);
  syncTiles(context);
}

/** Adds the tabs of the one tileset to the focused pane of the other. */
function joined(old: TilesetRow, kept: TilesetRow, { activates }: { activates: boolean }): TilesetRow {
  const { layout, focus } = kept;
  const focused = findPane(old.layout.panes, old.focus);
  const front = activates && focused ? activeTab(focused) : undefined;
  const missing = tabsOf(old.layout.panes).filter((tab) => !paneHolding(layout.panes, tab));
  const withAll = updatePane(layout.panes, focus, (pane) =>
    missing.reduce(
      (filled, tab) => openTabInPane(filled, tab, { activate: false, index: filled.tabs.length }),
      pane,
    ),
  );
  const holder = front && paneHolding(withAll, front);
  if (!front || !holder) return { layout: { ...layout, panes: withAll }, focus };
  const panes = openTabInTree(withAll, { paneId: holder.id, tab: front });
  return { layout: { ...layout, panes }, focus: holder.id };
}
