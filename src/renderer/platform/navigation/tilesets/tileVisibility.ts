import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import { type EntrypointLink, linkKey } from '../entrypointLink.ts';
import type { TileVisibility } from '../state/navigationState.ts';
import type { NavigationStore } from '../state/navigationStore.ts';
import { panesOf } from './paneTree.ts';
import type { TilesetRow, TilesetRows } from './tilesetRows.ts';

export interface TileVisibilityDeps {
  readonly rows: TilesetRows;
  readonly store: NavigationStore;
  shownIds(): readonly string[];
  /** Tabs that have come into sight, and all that there are. */
  onTabs(shown: readonly EntrypointLink[], all: ReadonlySet<string>): void;
  /** Called when the tilesets in sight have changed. */
  onShownChange(): void;
}

/** Tells the navigation which tabs there are and which of them are in sight. */
export interface TileVisibilityPublisher {
  start(): () => void;
  /** Lets several changes count as one. */
  hold(work: () => void): void;
  nextRemovalCloses(id: string): void;
  lastShown(id: string): number;
  /** Ranks saved tilesets behind those that were shown since the window opened. */
  restoreLastShown(saved: ReadonlyMap<string, number>): void;
}

export function createTileVisibility(deps: TileVisibilityDeps): TileVisibilityPublisher {
  const { rows, store, shownIds, onTabs, onShownChange } = deps;
  const closing = new Set<string>();
  const lastShown = new Map<string, number>();
  let shownCount = 0;
  let knownIds = rows.ids();
  let knownShown: readonly string[] = [];
  let holds = 0;

  const publish = () => {
    if (holds > 0) return;
    const ids = rows.ids();
    const shown = shownIds();
    const removals = knownIds
      .filter((id) => !ids.includes(id))
      .map((id) => ({ tilesetId: id, isClose: closing.has(id) }));
    const isShownChanged = !structuralEquals(shown, knownShown);
    for (const id of shown) if (!knownShown.includes(id)) lastShown.set(id, ++shownCount);
    for (const { tilesetId } of removals) lastShown.delete(tilesetId);
    knownIds = ids;
    knownShown = shown;
    closing.clear();

    const { tiles, tabs } = tilesOf(
      ids.flatMap((id) => rows.live(id) ?? []),
      shown,
    );
    onTabs(tabs, new Set(Object.keys(tiles)));
    if (removals.length > 0 || !structuralEquals(tiles, store.getCanonicalSnapshot().tiles))
      store.dispatch({ kind: 'tiles', tiles, removals });
    if (isShownChanged) onShownChange();
  };

  return {
    start() {
      const stops = [rows.subscribe(publish), store.subscribe(publish)];
      publish();
      return () => {
        for (const stop of stops) stop();
      };
    },
    hold(work) {
      holds++;
      try {
        work();
      } finally {
        holds--;
      }
      publish();
    },
    nextRemovalCloses: (id) => void closing.add(id),
    lastShown: (id) => lastShown.get(id) ?? 0,
    restoreLastShown(saved) {
      const largest = Math.max(0, ...saved.values());
      for (const [id, number] of lastShown) lastShown.set(id, number + largest);
      for (const [id, number] of saved) lastShown.set(id, number);
      shownCount += largest;
    },
  };
}

function tilesOf(rows: readonly TilesetRow[], shownIds: readonly string[]) {
  const tiles: Record<string, TileVisibility[string]> = {};
  const tabs: EntrypointLink[] = [];
  for (const { layout } of rows)
    for (const pane of panesOf(layout.panes))
      for (const [index, tab] of pane.tabs.entries()) {
        const shown = index === pane.active && shownIds.includes(layout.id);
        const text = linkKey(tab);
        if (shown) tabs.push(tab);
        // A tab may stand in several tilesets.
        tiles[text] = { slot: tab.surface, shown: shown || (tiles[text]?.shown ?? false) };
      }
  return { tiles, tabs };
}
