import { batch } from '../../../../foundation/resources/flushScheduler.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import type { HistoryMode } from '../entrypointHandlers.ts';
import { type EntrypointLink, linksEqual, locationTextOf } from '../entrypointLink.ts';
import { currentEntry, type Tile, type Tiles, topLink } from '../state/navigationState.ts';
import type { NavigationStore } from '../state/navigationStore.ts';
import { activeTab, indexOfTab, previewMarkOf } from './pane.ts';
import { findPane, panesOf } from './paneTree.ts';
import type { TabRules, TilesetRouteEntrypoint } from './tabRules.ts';
import type { TilesetRow, TilesetRows, Visit } from './tilesetRows.ts';

/** What every operation on tilesets works with. */
export interface TilesetContext {
  readonly rows: TilesetRows;
  readonly rules: TabRules;
  readonly store: NavigationStore;
  /** Tilesets can't be made before the saved ones are back. */
  isReady(): boolean;
  /** Null for texts that lead nowhere. */
  parse(text: string): EntrypointLink | null;
  /** Shows a tileset on its surface. */
  openRoute(link: EntrypointLink, history: HistoryMode): void;
  /** Rises each time that the tileset comes into sight. */
  lastShown(id: string): number;
  nextClosedSequence(): number;
  /** The next removal of the tileset counts as a step of the user's. */
  nextRemovalCloses(id: string): void;
}

export const routeOfRow = (
  { rules }: TilesetContext,
  { layout }: TilesetRow,
): TilesetRouteEntrypoint | null => rules.routeAt(layout.route);

/** The tileset that a surface shows now. */
export function shownOn({ rows, rules, store }: TilesetContext, surface: string): TilesetRow | null {
  const top = topLink(store.getCanonicalSnapshot(), surface);
  const id = top && rules.tilesetIdOf(top);
  return id === null ? null : rows.live(id);
}

export const shownRows = (context: TilesetContext): readonly TilesetRow[] =>
  Object.keys(context.store.getCanonicalSnapshot().surfaces).flatMap(
    (surface) => shownOn(context, surface) ?? [],
  );

export const isShown = (context: TilesetContext, id: string): boolean =>
  shownRows(context).some(({ layout }) => layout.id === id);

export function writeRow({ rows }: TilesetContext, row: TilesetRow): void {
  batch(() => {
    rows.write(row);
    noteVisits(rows, row);
  });
}

export function addRow({ rows }: TilesetContext, row: TilesetRow): void {
  batch(() => {
    rows.add(row);
    noteVisits(rows, row);
  });
}

/** To be called with each change of the row. */
export function noteVisits(rows: TilesetRows, row: TilesetRow): void {
  const { id, panes } = row.layout;
  const seen = panesOf(panes).flatMap((pane) => {
    const tab = activeTab(pane);
    return tab ? [{ pane: pane.id, tab }] : [];
  });
  rows.setVisits(id, latest([...seen.filter(({ pane }) => pane === row.focus), ...rows.visitsOf(id)], row));
  rows.setActiveOrder(id, latest([...seen, ...rows.activeOrder(id)], row));
}

/** Each tab once, and only if it is still in its pane. */
function latest(visits: readonly Visit[], { layout }: TilesetRow): readonly Visit[] {
  const isHere = (visit: Visit) => {
    const pane = findPane(layout.panes, visit.pane);
    return pane !== null && indexOfTab(pane, visit.tab) >= 0;
  };
  return visits
    .filter(isHere)
    .filter(
      (visit, at, list) =>
        list.findIndex((other) => other.pane === visit.pane && linksEqual(other.tab, visit.tab)) === at,
    );
}

/** Puts the tabs in sight into the history: as a step of their own, or into the current one. */
export function syncTiles(context: TilesetContext, history?: HistoryMode): void {
  const tiles: Tiles = Object.fromEntries(
    shownRows(context).flatMap((row) => {
      const tile = tileOf(row);
      return tile ? [[row.layout.id, tile]] : [];
    }),
  );
  const before = currentEntry(context.store.getCanonicalSnapshot().history)?.tiles ?? {};
  // A tab that has only moved within its pane is no step.
  const mode = structuralEquals(tabsIn(before), tabsIn(tiles)) ? 'replace' : history;
  context.store.dispatch({ kind: 'record-tiles', tiles, ...(mode && { history: mode }) });
}

const tabsIn = (tiles: Tiles) =>
  Object.fromEntries(Object.entries(tiles).map(([id, { pane, tab }]) => [id, [pane, tab]]));

function tileOf({ layout, focus }: TilesetRow): Tile | null {
  const pane = findPane(layout.panes, focus);
  const tab = pane && activeTab(pane);
  const text = tab && locationTextOf(tab);
  if (!pane || !text) return null;
  const preview = previewMarkOf(pane, tab);
  return { pane: pane.id, tab: text, index: pane.active, ...(preview !== undefined && { preview }) };
}

/** How a change of tab enters the history. Some routes keep no steps between their tabs. */
export const historyModeFor = (
  context: TilesetContext,
  row: TilesetRow,
  history: HistoryMode,
): HistoryMode => (routeOfRow(context, row)?.tilesetRoute.history === 'replace' ? 'replace' : history);

export function showTileset(context: TilesetContext, row: TilesetRow, history: HistoryMode): void {
  const { id, route } = row.layout;
  if (route && !isShown(context, id)) context.openRoute(route, history);
}

export const sameRoute = (one: EntrypointLink | undefined, route: TilesetRouteEntrypoint): boolean =>
  one?.entrypointId === route.id;
