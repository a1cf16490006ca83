import type { HistoryMode } from '../entrypointHandlers.ts';
import type { EntrypointLink } from '../entrypointLink.ts';
import { activateTab } from './activateTab.ts';
import {
  indexOfTab,
  marked,
  openTabInPane,
  type Pane,
  previewMarkOf,
  removeTab,
  replaceTab,
  tabMarked,
  unmarked,
  withActive,
} from './pane.ts';
import {
  findPane,
  mapPanes,
  type PaneNode,
  paneHolding,
  panesOf,
  type Side,
  updatePane,
} from './paneTree.ts';
import { splitPane } from './splitPane.ts';
import { historyModeFor, syncTiles, type TilesetContext, writeRow } from './tilesetContext.ts';
import type { TilesetRow } from './tilesetRows.ts';

export interface OpenAsTabOptions {
  readonly pane?: 'focused' | 'new' | 'replace' | undefined;
  /** The id of a new pane. */
  readonly paneId?: string | undefined;
  readonly side?: Side | undefined;
  /** Makes the tab a preview, which the next one of the same name replaces. */
  readonly preview?: string | undefined;
  readonly activate?: boolean | undefined;
  readonly index?: number | undefined;
  readonly history?: HistoryMode | undefined;
  readonly reveal?: 'none' | 'existing' | undefined;
  /** For surfaces that follow another one: what the view belongs to. */
  readonly key?: string | undefined;
}

/** Opens a link as a tab of the tileset, whether that is in sight or not. */
export function openInRow(
  context: TilesetContext,
  row: TilesetRow,
  link: EntrypointLink,
  options: OpenAsTabOptions,
): void {
  const { pane = 'focused', side, paneId, preview, activate = true, history = 'push' } = options;
  const { layout, focus } = row;
  const replaced = preview === undefined ? null : replacePreview(row, link, preview, activate);
  if (!replaced && pane === 'new') {
    const place = { tilesetId: layout.id, paneId: focus, side, newPaneId: paneId };
    if (splitPane(context, { ...place, tab: link, unmark: link, mark: preview, history })) return;
  }
  const next = replaced ?? { panes: openFocused(row, link, options), focus };
  context.rows.focus(layout.id);
  if (next.panes !== layout.panes || next.focus !== focus)
    writeRow(context, { layout: { ...layout, panes: next.panes }, focus: next.focus });
  syncTiles(context, historyModeFor(context, row, activate ? history : 'replace'));
}

function openFocused(
  { layout, focus }: TilesetRow,
  link: EntrypointLink,
  { pane, preview, activate = true, index }: OpenAsTabOptions,
): PaneNode {
  return updatePane(withoutPreviewCopies(layout.panes, focus, link), focus, (one) => {
    const opened =
      pane === 'replace' && one.tabs.length > 0
        ? withActiveTab(replaceTab(one, one.active, link), link)
        : openTabInPane(one, link, { activate, index });
    if (preview === undefined) return unmarked(opened, link);
    // A tab that was kept on purpose doesn't become a preview.
    return indexOfTab(one, link) < 0 ? marked(opened, link, preview) : opened;
  });
}

const withActiveTab = (pane: Pane, tab: EntrypointLink): Pane => withActive(pane, indexOfTab(pane, tab));

/** Null when no tab of the tileset has the mark, or the link is open beside it. */
function replacePreview(
  { layout, focus }: TilesetRow,
  link: EntrypointLink,
  preview: string,
  activate: boolean,
): { panes: PaneNode; focus: string } | null {
  const focused = findPane(layout.panes, focus);
  const all = focused ? [focused, ...panesOf(layout.panes)] : panesOf(layout.panes);
  const holder = all.find((pane) => tabMarked(pane, preview));
  const before = holder && tabMarked(holder, preview);
  if (!before || indexOfTab(holder, link) >= 0) return null;
  const panes = updatePane(layout.panes, holder.id, (pane) => {
    const replaced = marked(replaceTab(pane, indexOfTab(pane, before), link), link, preview);
    return activate ? withActiveTab(replaced, link) : replaced;
  });
  return { panes, focus: activate ? holder.id : focus };
}

/** A preview elsewhere has done its duty once its view is opened here. */
const withoutPreviewCopies = (panes: PaneNode, focus: string, link: EntrypointLink): PaneNode =>
  mapPanes(panes, (pane) =>
    pane.id !== focus && pane.tabs.length > 1 && previewMarkOf(pane, link) !== undefined
      ? removeTab(pane, indexOfTab(pane, link))
      : pane,
  );

export function revealTab(
  context: TilesetContext,
  { layout }: TilesetRow,
  link: EntrypointLink,
  { preview, history, show }: OpenAsTabOptions & { show: boolean },
): void {
  const pane = paneHolding(layout.panes, link);
  if (!pane) return;
  const place = { tilesetId: layout.id, paneId: pane.id, index: indexOfTab(pane, link) };
  activateTab(context, place, { pins: preview === undefined, show, ...(history && { history }) });
}
