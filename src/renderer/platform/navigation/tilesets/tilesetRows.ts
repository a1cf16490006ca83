import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { batch } from '../../../../foundation/resources/flushScheduler.ts';
import { createStores, declareStore } from '../../stores/createStores.ts';
import { createStoreFamily } from '../../stores/storeFamily.ts';
import type { EntrypointLink } from '../entrypointLink.ts';
import type { PaneNode } from './paneTree.ts';

export interface TilesetLayout {
  readonly id: string;
  readonly name: string;
  readonly panes: PaneNode;
  /** What the surface shows when it shows this tileset. */
  readonly route?: EntrypointLink | undefined;
  /** What the surface has to follow for this tileset to be shown. */
  readonly key?: string | undefined;
}

/** A workspace of tabs. */
export interface TilesetRow {
  readonly layout: TilesetLayout;
  /** The pane with the focus. */
  readonly focus: string;
}

export interface TabPlace {
  readonly tilesetId: string;
  readonly paneId: string;
  readonly index: number;
}

export interface ClosedTabEntry {
  readonly tilesetId: string;
  readonly route?: EntrypointLink | undefined;
  readonly pane: string;
  readonly index: number;
  readonly tab: EntrypointLink;
  /** Grows with each closed tab. */
  readonly sequence: number;
}

export interface Visit {
  readonly pane: string;
  readonly tab: EntrypointLink;
}

export interface TilesetReader {
  readonly index: CellView<readonly string[]>;
  readonly focused: CellView<string | null>;
  readonly closed: CellView<readonly ClosedTabEntry[]>;
  row(id: string): CellView<TilesetRow | null>;
  visits(id: string): CellView<readonly Visit[]>;
}

export interface TilesetRows {
  readonly reader: TilesetReader;
  /** Null once the tileset is gone. */
  live(id: string): TilesetRow | null;
  ids(): readonly string[];
  write(row: TilesetRow): void;
  add(row: TilesetRow): void;
  /** Puts tilesets that aren't there yet before the others. */
  restore(rows: readonly TilesetRow[]): void;
  remove(id: string): void;
  focus(id: string | null): void;
  closed(): readonly ClosedTabEntry[];
  setClosed(closed: readonly ClosedTabEntry[]): void;
  visitsOf(id: string): readonly Visit[];
  setVisits(id: string, visits: readonly Visit[]): void;
  /** The tabs that were active in their pane, with the focus or without it, the latest first. */
  activeOrder(id: string): readonly Visit[];
  setActiveOrder(id: string, order: readonly Visit[]): void;
  /** Tells once after each change, or batch of changes, of the rows. */
  subscribe(fn: () => void): () => void;
  dispose(): void;
}

const declarations = {
  index: declareStore({
    name: 'tilesets.index',
    create: ({ name }) => createCell<readonly string[]>([], { name }),
  }),
  rows: declareStore({
    name: 'tilesets.rows',
    create: ({ name }) => createStoreFamily<string, TilesetRow | null>({ name, initial: () => null }),
  }),
  focused: declareStore({
    name: 'tilesets.focused',
    create: ({ name }) => createCell<string | null>(null, { name }),
  }),
  closed: declareStore({
    name: 'tilesets.closed',
    create: ({ name }) => createCell<readonly ClosedTabEntry[]>([], { name }),
  }),
  visits: declareStore({
    name: 'tilesets.visits',
    create: ({ name }) => createStoreFamily<string, readonly Visit[]>({ name, initial: () => [] }),
  }),
  /** Counts the changes, for those who follow all rows at once. */
  revision: declareStore({ name: 'tilesets.revision', create: ({ name }) => createCell(0, { name }) }),
};

/** All tilesets of a window. */
export function createTilesetRows(): TilesetRows {
  const stores = createStores(Object.values(declarations), {});
  const index = stores.get(declarations.index);
  const rows = stores.get(declarations.rows);
  const focused = stores.get(declarations.focused);
  const closed = stores.get(declarations.closed);
  const visits = stores.get(declarations.visits);
  const revision = stores.get(declarations.revision);

  const activeOrders = new Map<string, readonly Visit[]>();

  const change = (work: () => void) =>
    batch(() => {
      work();
      revision.update((count) => count + 1, 'default');
    });

  return {
    reader: {
      index,
      focused,
      closed,
      row: (id) => rows.member(id, 'default'),
      visits: (id) => visits.member(id, 'default'),
    },
    live: (id) => (index.get().includes(id) ? rows.member(id).get() : null),
    ids: index.get,
    write: (row) => change(() => rows.member(row.layout.id, 'default').set(row, 'default')),
    add: (row) =>
      change(() => {
        rows.member(row.layout.id, 'default').set(row, 'default');
        index.update((ids) => [...ids, row.layout.id], 'default');
      }),
    restore: (given) =>
      change(() => {
        const fresh = given.filter(({ layout }) => !index.get().includes(layout.id));
        for (const row of fresh) rows.member(row.layout.id, 'default').set(row, 'default');
        index.update((ids) => [...fresh.map(({ layout }) => layout.id), ...ids], 'default');
      }),
    remove: (id) =>
      change(() => {
        index.update((ids) => ids.filter((other) => other !== id), 'default');
        rows.member(id).set(null, 'default');
        rows.forget(id, 'default');
        visits.member(id).set([], 'default');
        visits.forget(id, 'default');
        activeOrders.delete(id);
        if (focused.get() === id) focused.set(null, 'default');
      }),
    focus: (id) => focused.set(id, 'default'),
    closed: closed.get,
    setClosed: (list) => closed.set(list, 'default'),
    visitsOf: (id) => visits.member(id).get(),
    setVisits: (id, list) => visits.member(id).set(list, 'default'),
    activeOrder: (id) => activeOrders.get(id) ?? [],
    setActiveOrder: (id, order) => void activeOrders.set(id, order),
    subscribe: revision.subscribe,
    dispose: stores.dispose,
  };
}
