import { type EntrypointLink, linksEqual, locationTextOf } from '../entrypointLink.ts';
import { retargetTab } from './paneTree.ts';
import { syncTiles, type TilesetContext, writeRow } from './tilesetContext.ts';
import type { Visit } from './tilesetRows.ts';

/** To be called when a view gets another link: its tabs stay where they are. */
export function retargetTabs(
  context: TilesetContext,
  from: EntrypointLink,
  to: EntrypointLink,
  { tilesets }: { tilesets?: readonly string[] } = {},
): void {
  const { rows, rules, store } = context;
  const [fromText, toText] = [locationTextOf(from), locationTextOf(to)];
  if (fromText === null || toText === null || linksEqual(from, to) || !rules.canBeTab(to)) return;
  const ids = tilesets ?? rows.ids();
  for (const id of ids) {
    const row = rows.live(id);
    const panes = row && retargetTab(row.layout.panes, from, to);
    if (!row || !panes || panes === row.layout.panes) continue;
    const retarget = (visit: Visit) => (linksEqual(visit.tab, from) ? { ...visit, tab: to } : visit);
    rows.setVisits(id, rows.visitsOf(id).map(retarget));
    rows.setActiveOrder(id, rows.activeOrder(id).map(retarget));
    writeRow(context, { ...row, layout: { ...row.layout, panes } });
  }
  store.dispatch({ kind: 'retarget-tiles', from: fromText, to: toText, tilesets: ids });
  syncTiles(context, 'replace');
}
