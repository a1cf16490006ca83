import { isStringArray, isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { type EntrypointLink, locationTextOf } from '../entrypointLink.ts';
import { DEFAULT_WINDOW } from './pane.ts';
import { emptyPaneOf, filterTabs, findPane, normalizePaneTree, type PaneNode, panesOf } from './paneTree.ts';
import { routeOfRow, type TilesetContext } from './tilesetContext.ts';
import type { TilesetRow } from './tilesetRows.ts';

/** A tileset as it is kept between two starts: links stand there as their location texts. */
export type SavedTileset = Readonly<Record<string, unknown>>;

export interface RestoredTileset {
  readonly row: TilesetRow;
  readonly lastShown: number | null;
}

export const savedTilesetsOf = ({ rows, lastShown }: TilesetContext): readonly SavedTileset[] =>
  rows.ids().flatMap((id) => {
    const row = rows.live(id);
    if (!row) return [];
    const { layout, focus } = row;
    const route = layout.route && locationTextOf(layout.route);
    return [{ ...layout, panes: savedPanes(layout.panes), route, focus, lastShown: lastShown(id) }];
  });

const savedPanes = (node: PaneNode): object =>
  node.kind === 'pane'
    ? { ...node, tabs: node.tabs.map(locationTextOf) }
    : { ...node, children: node.children.map(savedPanes) };

/** As much of the saved tilesets as can still be shown. Files can be damaged, and views can be gone. */
export function readSavedTilesets(context: TilesetContext, saved: unknown): readonly RestoredTileset[] {
  const ids = new Set(context.rows.ids());
  const keys = new Set<string>();
  const restored: RestoredTileset[] = [];
  for (const value of Array.isArray(saved) ? (saved as unknown[]) : []) {
    const one = readTileset(context, value);
    if (!one) continue;
    const { id, key, route } = one.row.layout;
    const keyed = key === undefined ? null : `${route?.entrypointId}\0${key}`;
    if (ids.has(id) || (keyed !== null && keys.has(keyed))) continue;
    ids.add(id);
    if (keyed !== null) keys.add(keyed);
    restored.push(one);
  }
  return restored;
}

function readTileset(context: TilesetContext, value: unknown): RestoredTileset | null {
  if (!isUnknownRecord(value) || typeof value.id !== 'string' || typeof value.name !== 'string') return null;
  const { rules, parse } = context;
  const { id, name } = value;
  const link = typeof value.route === 'string' ? parse(value.route) : null;
  const route = link && rules.tilesetIdOf(link) === id ? link : undefined;
  const isKeyed = typeof value.key === 'string' && rules.routeAt(route)?.tilesetRoute.rows === 'per-key';
  const tree = readPanes(value.panes, parse);
  const panes = tree && normalizePaneTree(tree, new Set(), { isTab: rules.canBeTab });
  if (!panes) return null;
  const filled = filterTabs(panes, () => true) ?? (isKeyed ? emptyPaneOf(panes) : null);
  if (!filled) return null;
  const focus =
    typeof value.focus === 'string' && findPane(filled, value.focus) ? value.focus : panesOf(filled)[0]!.id;
  const key = isKeyed ? { key: value.key as string } : {};
  const row = { layout: { id, name, panes: filled, ...(route && { route }), ...key }, focus };
  const hasLimit = routeOfRow(context, row)?.tilesetRoute.maxRows != null;
  return { row, lastShown: typeof value.lastShown === 'number' && hasLimit ? value.lastShown : null };
}

function readPanes(value: unknown, parse: (text: string) => EntrypointLink | null): PaneNode | null {
  if (!isUnknownRecord(value)) return null;
  if (value.kind === 'split') {
    const { direction, ratio, children } = value;
    const [one, other] = Array.isArray(children) ? children.map((child) => readPanes(child, parse)) : [];
    if (!one || !other || (direction !== 'row' && direction !== 'column')) return null;
    return {
      kind: 'split',
      direction,
      ...(typeof ratio === 'number' && { ratio }),
      children: [one, other],
    };
  }
  const { kind, id, window = DEFAULT_WINDOW, tabs, active, previews } = value;
  if (kind !== 'pane' || typeof id !== 'string' || typeof window !== 'string' || !isStringArray(tabs))
    return null;
  const marks = isUnknownRecord(previews) ? Object.entries(previews) : [];
  return {
    kind,
    id,
    window,
    tabs: tabs.flatMap((text) => parse(text) ?? []),
    active: typeof active === 'number' ? active : 0,
    previews: Object.fromEntries(
      marks.filter((mark): mark is [string, string] => typeof mark[1] === 'string'),
    ),
  };
}
