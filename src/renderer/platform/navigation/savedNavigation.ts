import { mapValues } from '../../../foundation/mapValues.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { EntrypointCatalog } from './entrypointCatalog.ts';
import { type EntrypointLink, locationTextOf } from './entrypointLink.ts';
import { parseLocationText } from './locationText.ts';
import type { SavedHistory } from './state/history.ts';
import type { FollowList, Stacks, Tile, Tiles } from './state/navigationState.ts';
import type { SavedTileset } from './tilesets/savedTilesets.ts';

/** Where a window's user was, as plain data: links stand there as their location texts. */
export interface SavedNavigation {
  readonly entries: readonly object[];
  readonly index: number;
  readonly follow: object;
  readonly tilesets: readonly SavedTileset[];
}

export const savedNavigationOf = (
  { history, follow = {} }: SavedHistory,
  tilesets: readonly SavedTileset[] = [],
): SavedNavigation => ({
  entries: history.entries.map(({ surfaces, tiles }) => ({
    surfaces: mapValues(surfaces, (stack) => stack.map(locationTextOf)),
    ...(tiles && { tiles }),
  })),
  index: history.index,
  follow: mapValues(follow, (list) => list.map(([key, link]) => [key, locationTextOf(link)])),
  tilesets,
});

/** Reads saved steps. A surface whose views are gone shows there what it shows when nothing is open. */
export function readSavedHistory(catalog: EntrypointCatalog, saved: unknown): Required<SavedHistory> {
  if (!isUnknownRecord(saved) || !Array.isArray(saved.entries))
    return { history: { entries: [], index: 0 }, follow: {} };
  const linksOf = (texts: readonly unknown[]): readonly EntrypointLink[] =>
    texts.flatMap((text) => {
      const parsed = parseLocationText(catalog, text);
      return parsed.ok ? [parsed.link] : [];
    });
  const stacksOf = (value: unknown): Stacks => {
    const stacks = listsIn(value, Object.keys(catalog.surfaces.kinds)).map(
      ([name, texts]) => [name, linksOf(texts), texts.length] as const,
    );
    return Object.fromEntries(stacks.filter(([, links, count]) => links.length === count));
  };
  const pairsOf = (list: readonly unknown[]): FollowList =>
    list.filter(isPair).flatMap(([key, text]) => linksOf([text]).map((link) => [key, link] as const));

  const entries = (saved.entries as unknown[]).filter(isUnknownRecord).map((entry, at) => ({
    key: `saved${at}`,
    surfaces: stacksOf(entry.surfaces),
    tiles: tilesOf(entry.tiles),
  }));
  const followers = listsIn(saved.follow, Object.keys(catalog.surfaces.follow));
  return {
    history: { entries, index: Number.isSafeInteger(saved.index) ? (saved.index as number) : 0 },
    follow: Object.fromEntries(followers.map(([slot, list]) => [slot, pairsOf(list)])),
  };
}

const listsIn = (value: unknown, names: readonly string[]): (readonly [string, readonly unknown[]])[] =>
  names.flatMap((name) => {
    const list = isUnknownRecord(value) && Object.hasOwn(value, name) ? value[name] : null;
    return Array.isArray(list) ? [[name, list as unknown[]] as const] : [];
  });

const isPair = (value: unknown): value is [string, unknown] =>
  Array.isArray(value) && value.length === 2 && typeof value[0] === 'string';

const tilesOf = (value: unknown): Tiles =>
  isUnknownRecord(value)
    ? Object.fromEntries(Object.entries(value).filter((tile): tile is [string, Tile] => isTile(tile[1])))
    : {};

const isTile = (value: unknown): value is Tile =>
  isUnknownRecord(value) &&
  typeof value.pane === 'string' &&
  typeof value.tab === 'string' &&
  Number.isSafeInteger(value.index) &&
  (value.preview === undefined || typeof value.preview === 'string');
