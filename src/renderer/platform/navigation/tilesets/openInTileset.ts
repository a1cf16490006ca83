import { type EntrypointLink, linksEqual } from '../entrypointLink.ts';
import { topLink } from '../state/navigationState.ts';
import { createTilesetFromPanes } from './createTileset.ts';
import { openInKeyedRow, showKeyedRow } from './keyedRows.ts';
import { type OpenAsTabOptions, openInRow, revealTab } from './openInRow.ts';
import { createPane } from './pane.ts';
import { newPaneId, paneHolding, splitBeside } from './paneTree.ts';
import { shownOn, type TilesetContext } from './tilesetContext.ts';

/** Opens a link as a tab, if it can be one. False leaves it to the surface. */
export function openAsTab(context: TilesetContext, link: EntrypointLink, options: OpenAsTabOptions): boolean {
  const { rules, rows } = context;
  if (showKeyedRow(context, link, options)) return true;
  const route = rules.routeOf(link);
  if (!route || !rules.canBeTab(link)) return options.key !== undefined;
  if (route.tilesetRoute.rows === 'per-key') return openInKeyedRow(context, route, link, options);
  if (options.key !== undefined) return true;

  if ((options.reveal ?? route.tilesetRoute.reveal) === 'existing') {
    const holder = rows
      .ids()
      .map((id) => rows.live(id))
      .find((row) => row && paneHolding(row.layout.panes, link));
    if (holder) {
      revealTab(context, holder, link, { ...options, show: true });
      return true;
    }
  }
  const shown = shownOn(context, link.surface);
  if (!shown) return options.pane === 'new' && splitCurrentView(context, link, options);
  if (rules.routeAt(shown.layout.route) !== route) return false;
  openInRow(context, shown, link, options);
  return true;
}

/** The view that the surface shows becomes the first tab of a tileset, and the link the second. */
function splitCurrentView(
  context: TilesetContext,
  link: EntrypointLink,
  { side = 'right', paneId, preview, history = 'push' }: OpenAsTabOptions,
): boolean {
  const { rules, store } = context;
  const current = topLink(store.getCanonicalSnapshot(), link.surface);
  const route = rules.routeOf(link);
  if (!current || !route || linksEqual(current, link)) return false;
  if (!rules.canBeTab(current) || rules.routeOf(current) !== route) return false;
  const first = createPane({ tabs: [current] });
  const pane = createPane({ id: newPaneId(first, paneId), tabs: [link], preview });
  const panes = splitBeside(first, { besideId: first.id, pane, side });
  return (
    createTilesetFromPanes(context, { route, panes, focus: pane.id, source: current, open: history }) !== null
  );
}
