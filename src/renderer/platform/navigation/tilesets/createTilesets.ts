import type { Entrypoint } from '../catalog/entrypoint.ts';
import type { EntrypointCatalog } from '../entrypointCatalog.ts';
import type { HistoryMode, Redirect } from '../entrypointHandlers.ts';
import type { EntrypointLink } from '../entrypointLink.ts';
import { parseLocationText } from '../locationText.ts';
import type { EntrypointWork } from '../runtime/entrypointWork.ts';
import type { HistoryEntry, Tiles } from '../state/navigationState.ts';
import type { NavigationStore } from '../state/navigationStore.ts';
import { type ActivateOptions, activateTab, applyTile } from './activateTab.ts';
import { closeTab, closeUnavailableTabs } from './closeTab.ts';
import { type CreateTilesetOptions, createTilesetAt } from './createTileset.ts';
import { changeFollowKey, closeGoneKeyedRows, perKeyRoutesOf } from './keyedRows.ts';
import type { OpenAsTabOptions } from './openInRow.ts';
import { openAsTab } from './openInTileset.ts';
import { indexOfTab } from './pane.ts';
import { moveTab, paneHolding, type TabMove } from './paneTree.ts';
import { relocateTabs } from './relocateTabs.ts';
import { reopenClosedTab } from './reopenClosedTab.ts';
import { retargetTabs } from './retargetTabs.ts';
import { readSavedTilesets, type SavedTileset, savedTilesetsOf } from './savedTilesets.ts';
import { type SplitPaneOptions, splitPane } from './splitPane.ts';
import { createTabLoads, type TabLoads } from './tabLoads.ts';
import { createTabRules } from './tabRules.ts';
import { noteVisits, shownRows, syncTiles, type TilesetContext, writeRow } from './tilesetContext.ts';
import { createTilesetRows, type TabPlace, type TilesetReader } from './tilesetRows.ts';
import { createTileVisibility } from './tileVisibility.ts';

/** The tabs of a window. The navigation works without them: `createTilesets` is an option of it. */
export interface Tilesets {
  readonly reader: TilesetReader;
  readonly loads: Pick<TabLoads, 'promiseOf' | 'retry'>;
  /** The tileset that a route link shows. */
  idOf(routeLink: EntrypointLink): string | null;
  /** The link shows a tileset that doesn't exist. */
  lacksTileset(link: EntrypointLink): boolean;
  createTilesetAt(routeLink: EntrypointLink, tab: EntrypointLink, options?: CreateTilesetOptions): boolean;
  /** Null for a link that opens on its surface. False when something else was opened in its place. */
  openTab(link: EntrypointLink, options: OpenAsTabOptions): Promise<boolean | null>;
  activateTab(place: TabPlace, options?: ActivateOptions): void;
  closeTab(place: TabPlace): void;
  splitPane(options: SplitPaneOptions): boolean;
  moveTab(tilesetId: string, move: TabMove): void;
  reopenClosedTab(options?: { tilesets?: readonly string[] }): boolean;
  retargetTabs(from: EntrypointLink, to: EntrypointLink, options?: { tilesets?: readonly string[] }): void;
  changeFollowKey(surface: string, change: { from: string; to: string }): void;
  nextRemovalCloses(id: string): void;
  /** The returned function tells whether this has left a link without its tileset. */
  closeUnavailableTabs(): (link: EntrypointLink) => boolean;
  closeGoneKeyedRows(): void;
  relocate(entry: HistoryEntry, previous: HistoryEntry | undefined): HistoryEntry;
  /** Brings back the tabs that a step of the history remembers, together with what else the step changes. */
  present(tiles: Tiles | undefined, commit: () => void): void;
  saved(): readonly SavedTileset[];
  restore(saved: unknown): void;
  start(): void;
  dispose(): void;
}

export interface TilesetsDeps {
  readonly catalog: EntrypointCatalog;
  readonly store: NavigationStore;
  readonly work: EntrypointWork;
  isAvailable(link: EntrypointLink): boolean;
  /** Gets the code of a view. False when something else was opened on its surface meanwhile. */
  codeReady(link: EntrypointLink): Promise<boolean>;
  /** Puts a view on its surface, as it is. */
  openRoute(link: EntrypointLink, history: HistoryMode): void;
  open(link: EntrypointLink): void;
  onLoadRejected(link: EntrypointLink, reason: unknown): void;
}

export function createTilesets(deps: TilesetsDeps): Tilesets {
  const { catalog, store, work, isAvailable, openRoute } = deps;
  const perKeyRoutes = perKeyRoutesOf(catalog);
  const rows = createTilesetRows();
  const rules = createTabRules({ catalog, isAvailable });
  let isReady = false;
  let closedCount = 0;
  let stop = () => {};

  const loads = createTabLoads({
    work,
    entrypointOf: (link): Entrypoint | undefined => catalog.entrypointsById[link.entrypointId],
    onRejected: deps.onLoadRejected,
    onRedirect: followRedirect,
  });
  const visibility = createTileVisibility({
    rows,
    store,
    shownIds: () => shownRows(context).map(({ layout }) => layout.id),
    onTabs(shown, all) {
      loads.keepOnly(all);
      for (const tab of shown) loads.start(tab);
    },
    onShownChange: () => syncTiles(context, 'replace'),
  });
  const context: TilesetContext = {
    rows,
    rules,
    store,
    isReady: () => isReady,
    parse(text) {
      const parsed = parseLocationText(catalog, text);
      return parsed.ok ? parsed.link : null;
    },
    openRoute,
    lastShown: visibility.lastShown,
    nextRemovalCloses: visibility.nextRemovalCloses,
    nextClosedSequence: () => ++closedCount,
  };

  /** A tab that leads elsewhere becomes a tab of that view, or gives way to it. */
  function followRedirect(from: EntrypointLink, { link }: Redirect): void {
    if (rules.canBeTab(link)) return retargetTabs(context, from, link);
    for (const id of rows.ids()) {
      const pane = paneHolding(rows.live(id)!.layout.panes, from);
      if (!pane) continue;
      closeTab(context, { tilesetId: id, paneId: pane.id, index: indexOfTab(pane, from) });
    }
    deps.open(link);
  }

  return {
    reader: rows.reader,
    loads,
    idOf: rules.tilesetIdOf,
    lacksTileset(link) {
      const id = rules.tilesetIdOf(link);
      return id !== null && !rows.ids().includes(id);
    },
    createTilesetAt: (routeLink, tab, options) => createTilesetAt(context, routeLink, tab, options),
    async openTab(link, options) {
      // A tab that comes forward without its code would be blank for a moment.
      if (options.activate !== false && rules.canBeTab(link) && !(await deps.codeReady(link))) return false;
      return (isAvailable(link) && openAsTab(context, link, options)) || null;
    },
    activateTab: (place, options) => activateTab(context, place, options),
    closeTab: (place) => closeTab(context, place),
    splitPane: (options) => splitPane(context, options),
    moveTab(tilesetId, move) {
      const row = rows.live(tilesetId);
      const panes = row && moveTab(row.layout.panes, move);
      if (!row || !panes || panes === row.layout.panes) return;
      writeRow(context, { layout: { ...row.layout, panes }, focus: move.to });
      syncTiles(context, 'push');
    },
    reopenClosedTab: (options) => reopenClosedTab(context, options),
    retargetTabs: (from, to, options) => retargetTabs(context, from, to, options),
    changeFollowKey(surface, change) {
      const route = perKeyRoutes.get(surface);
      if (route) changeFollowKey(context, route, change);
      else store.dispatch({ kind: 'rekey', surface, ...change });
    },
    nextRemovalCloses: visibility.nextRemovalCloses,
    closeUnavailableTabs() {
      const gone = closeUnavailableTabs(context);
      return (link) => gone.has(rules.tilesetIdOf(link) ?? '');
    },
    closeGoneKeyedRows: () => closeGoneKeyedRows(context),
    relocate: (entry, previous) => relocateTabs(context, entry, previous),
    present: (tiles, commit) =>
      visibility.hold(() => {
        for (const [id, tile] of Object.entries(tiles ?? {})) applyTile(context, id, tile);
        commit();
      }),
    saved: () => savedTilesetsOf(context),
    restore(saved) {
      const restored = readSavedTilesets(context, saved);
      rows.restore(restored.map(({ row }) => row));
      for (const { row } of restored) noteVisits(rows, row);
      visibility.restoreLastShown(
        new Map(
          restored.flatMap(({ row, lastShown }) => (lastShown === null ? [] : [[row.layout.id, lastShown]])),
        ),
      );
      isReady = true;
    },
    start() {
      stop = visibility.start();
    },
    dispose() {
      stop();
      loads.keepOnly(new Set());
      rows.dispose();
    },
  };
}
