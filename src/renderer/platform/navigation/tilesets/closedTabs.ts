import { type EntrypointLink, linksEqual } from '../entrypointLink.ts';
import { routeOfRow, type TilesetContext } from './tilesetContext.ts';
import type { ClosedTabEntry, TilesetRow } from './tilesetRows.ts';

export interface RemovedTab {
  readonly pane: string;
  readonly index: number;
  readonly tab: EntrypointLink;
}

/** Remembers tabs that left a tileset, as far as its route lets them come back. */
export function recordClosedTabs(
  context: TilesetContext,
  row: TilesetRow,
  removed: readonly RemovedTab[],
): void {
  const { id: tilesetId, route } = row.layout;
  const reopen = routeOfRow(context, row)?.tilesetRoute.reopen;
  if (!reopen) return;
  const { rows } = context;
  const recorded = removed.reduce<readonly ClosedTabEntry[]>(
    (closed, gone) => [
      ...closed.filter((entry) => entry.tilesetId !== tilesetId || !linksEqual(entry.tab, gone.tab)),
      { tilesetId, route, ...gone, sequence: context.nextClosedSequence() },
    ],
    rows.closed(),
  );
  rows.setClosed(newestOf(recorded, tilesetId, reopen.max));
}

/** Forgets the tileset's oldest closed tabs beyond a number. */
function newestOf(
  closed: readonly ClosedTabEntry[],
  tilesetId: string,
  max: number,
): readonly ClosedTabEntry[] {
  const own = closed.filter((entry) => entry.tilesetId === tilesetId);
  const dropped = new Set(own.slice(0, Math.max(0, own.length - max)));
  return closed.filter((entry) => !dropped.has(entry));
}

/** Gives one tileset's closed tabs to another, which may remember some of them already. */
export function recordedUnder(
  closed: readonly ClosedTabEntry[],
  { from, to, max }: { from: string; to: TilesetRow['layout']; max: number },
): readonly ClosedTabEntry[] {
  const own = closed.filter((entry) => entry.tilesetId === to.id);
  const moved = closed.flatMap((entry) => {
    if (entry.tilesetId !== from) return [entry];
    const isKnown = own.some((other) => linksEqual(other.tab, entry.tab));
    return isKnown ? [] : [{ ...entry, tilesetId: to.id, route: to.route }];
  });
  return newestOf(moved, to.id, max);
}
