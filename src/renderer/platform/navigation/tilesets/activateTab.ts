import type { HistoryMode } from '../entrypointHandlers.ts';
import type { Tile } from '../state/navigationState.ts';
import {
  activeTab,
  indexOfTab,
  marked,
  openTabInPane,
  replaceTab,
  tabMarked,
  unmarked,
  withActive,
} from './pane.ts';
import { findPane, updatePane } from './paneTree.ts';
import { showTileset, historyModeFor, syncTiles, type TilesetContext, writeRow } from './tilesetContext.ts';
import type { TabPlace, TilesetRow } from './tilesetRows.ts';

export interface ActivateOptions {
  /** Turns a preview into a tab of its own. */
  readonly pins?: boolean;
  readonly show?: boolean;
  readonly history?: HistoryMode;
}

export function activateTab(
  context: TilesetContext,
  { tilesetId, paneId, index }: TabPlace,
  { pins = false, show = false, history = 'push' }: ActivateOptions = {},
): void {
  const row = context.rows.live(tilesetId);
  if (!row || !findPane(row.layout.panes, paneId)) return;
  context.rows.focus(tilesetId);
  const panes = updatePane(row.layout.panes, paneId, (pane) => {
    const active = withActive(pane, index);
    const tab = activeTab(active);
    return pins && tab ? unmarked(active, tab) : active;
  });
  const next: TilesetRow = { layout: { ...row.layout, panes }, focus: paneId };
  if (panes !== row.layout.panes || paneId !== row.focus) writeRow(context, next);
  syncTiles(context, historyModeFor(context, next, history));
  if (show) showTileset(context, next, history);
}

/** Brings back the tab that a step of the history remembers. */
export function applyTile(
  context: TilesetContext,
  tilesetId: string,
  { pane, tab, index, preview }: Tile,
): void {
  const row = context.rows.live(tilesetId);
  const link = context.parse(tab);
  if (!row || !link || !context.rules.canBeTab(link)) return;
  const { layout, focus } = row;
  const paneId = findPane(layout.panes, pane) ? pane : focus;
  const panes = updatePane(layout.panes, paneId, (one) => {
    // A tab that is there stays where the user has put it since.
    if (indexOfTab(one, link) >= 0) return openTabInPane(one, link);
    const replaced = preview === undefined ? undefined : tabMarked(one, preview);
    const opened = replaced
      ? openTabInPane(replaceTab(one, indexOfTab(one, replaced), link), link)
      : openTabInPane(one, link, { index });
    return marked(opened, link, preview);
  });
  if (panes !== layout.panes || paneId !== focus)
    writeRow(context, { layout: { ...layout, panes }, focus: paneId });
}
