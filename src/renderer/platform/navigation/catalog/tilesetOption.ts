import type { HistoryMode } from '../entrypointHandlers.ts';

/** How the tilesets of a route behave. */
export interface TilesetRouteOptions {
  /** Parameters that a new tileset takes over from the view that it was made from. */
  readonly inherit?: readonly string[];
  /** Whether going from one tab to another is a step that the user can take back. */
  readonly history?: HistoryMode;
  /** Which tab comes forward when the active one closes: the one beside it, or the one used before it. */
  readonly close?: 'neighbour' | 'recent';
  /** Hidden tilesets beyond this number close, the longest unseen first. */
  readonly maxRows?: number | null;
  readonly minPanes?: number;
  /** `per-key` keeps one tileset for each key of the surface, which has to follow another surface. */
  readonly rows?: 'per-key' | null;
  /** How many closed tabs can come back, and what happens to one that is open again by then. */
  readonly reopen?: { readonly max: number; readonly existing?: 'skip' | 'activate' } | null;
  /** `existing` shows a tab where it is open already, instead of opening it once more. */
  readonly reveal?: 'none' | 'existing';
}

export interface TilesetRoute extends Required<TilesetRouteOptions> {
  readonly reopen: { readonly max: number; readonly existing: 'skip' | 'activate' } | null;
}

/** Whether a view can be a tab, or shows tilesets itself. */
export type TilesetOption = boolean | 'route' | TilesetRouteOptions;

export type NormalizedTileset =
  { readonly tileset?: boolean } | { readonly tileset: 'route'; readonly tilesetRoute: TilesetRoute };

export function normalizeTilesetOption(option: TilesetOption | null | undefined): NormalizedTileset {
  if (option === null || option === undefined) return {};
  if (typeof option === 'boolean') return { tileset: option };
  const given = option === 'route' ? {} : option;
  return {
    tileset: 'route',
    tilesetRoute: Object.freeze({
      inherit: Object.freeze([...(given.inherit ?? [])]),
      history: given.history ?? 'push',
      close: given.close ?? 'neighbour',
      maxRows: given.maxRows ?? null,
      minPanes: given.minPanes ?? 1,
      rows: given.rows ?? null,
      reopen: given.reopen ? Object.freeze({ existing: 'skip' as const, ...given.reopen }) : null,
      reveal: given.reveal ?? 'none',
    }),
  };
}
