import type { HistoryMode } from '../entrypointHandlers.ts';
import { type EntrypointLink, linksEqual } from '../entrypointLink.ts';
import { activeTab, createPane, previewMarkOf, unmarked } from './pane.ts';
import {
  findPane,
  mapPanes,
  newPaneId,
  removeTabFromTree,
  type Side,
  type Sizing,
  splitBeside,
} from './paneTree.ts';
import { historyModeFor, syncTiles, type TilesetContext, writeRow } from './tilesetContext.ts';

export interface SplitPaneOptions {
  readonly tilesetId: string;
  readonly paneId: string;
  readonly side?: Side | undefined;
  /** What the new pane shows: this, a tab from another pane, or else what the split pane shows. */
  readonly tab?: EntrypointLink;
  readonly move?: { readonly paneId: string; readonly index: number };
  readonly newPaneId?: string | undefined;
  /** The tab to pin wherever it is a preview. */
  readonly unmark?: EntrypointLink;
  readonly mark?: string | undefined;
  readonly sizing?: Sizing;
  readonly focus?: boolean;
  readonly history?: HistoryMode | undefined;
}

/** False when the panes can't be split like that. */
export function splitPane(context: TilesetContext, options: SplitPaneOptions): boolean {
  const { tilesetId, paneId, side = 'right', move, unmark, sizing, focus = true, history = 'push' } = options;
  const { rows } = context;
  const row = rows.live(tilesetId);
  if (!row) return false;
  const { layout } = row;
  const tree = unmark ? mapPanes(layout.panes, (pane) => unmarked(pane, unmark)) : layout.panes;
  const target = findPane(tree, paneId);
  const source = move ? findPane(tree, move.paneId) : null;
  const moved = move && source?.tabs[move.index];
  if (!target || (move && !moved) || (source === target && target.tabs.length === 1)) return false;
  const tab = moved ?? options.tab ?? activeTab(target);
  if (!tab) return false;

  const pane = createPane({
    id: newPaneId(tree, options.newPaneId),
    window: target.window,
    tabs: [tab],
    preview: options.mark ?? (moved && source ? previewMarkOf(source, moved) : undefined),
  });
  const split = splitBeside(tree, { besideId: paneId, pane, side, sizing });
  const panes = move ? removeTabFromTree(split, move) : split;
  if (!panes) return false;

  if (move && moved) {
    const visits = rows.visitsOf(tilesetId);
    const isMoved = (visit: (typeof visits)[number]) =>
      visit.pane === move.paneId && linksEqual(visit.tab, moved);
    rows.setVisits(
      tilesetId,
      visits.map((visit) => (isMoved(visit) ? { ...visit, pane: pane.id } : visit)),
    );
  }
  const next = {
    layout: { ...layout, panes },
    focus: focus || !findPane(panes, row.focus) ? pane.id : row.focus,
  };
  rows.focus(tilesetId);
  writeRow(context, next);
  syncTiles(context, historyModeFor(context, next, history));
  return true;
}
