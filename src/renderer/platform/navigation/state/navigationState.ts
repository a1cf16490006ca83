import type { EntrypointLink } from '../entrypointLink.ts';
import type { SurfaceDeclaration } from '../surfaces.ts';
import type { NavigationCommand } from './commands.ts';

/** What a surface shows, the lowest first. */
export type Stack = readonly EntrypointLink[];
export type Stacks = Readonly<Record<string, Stack>>;

export interface PendingOpen {
  readonly link: EntrypointLink;
  readonly ticket: number;
  /** What the link stands for is still being found out. */
  readonly resolving: boolean;
}

export interface SurfaceState {
  readonly committed: Stack;
  readonly pending: PendingOpen | null;
}

/** The tab that had the focus in a tileset. */
export interface Tile {
  readonly pane: string;
  /** Location text of the tab. */
  readonly tab: string;
  readonly index: number;
  /** The tab was a preview of that name. */
  readonly preview?: string | undefined;
}

export type Tiles = Readonly<Record<string, Tile>>;

/** For each tab's location text: its surface, and whether it is in sight. */
export type TileVisibility = Readonly<Record<string, { readonly slot: string; readonly shown: boolean }>>;

export interface HistoryEntry {
  readonly key: string;
  readonly surfaces: Stacks;
  /** Tiles by the id of their tileset. */
  readonly tiles?: Tiles;
  /** The surface that this entry's newest view was laid over. */
  readonly openedOver?: string;
}

export interface History {
  readonly entries: readonly HistoryEntry[];
  readonly index: number;
}

/** What a following surface showed at the bottom, by the key that it followed. */
export type FollowList = readonly (readonly [key: string, link: EntrypointLink])[];

export interface NavigationState {
  readonly surfaces: Readonly<Record<string, SurfaceState>>;
  /** What each surface shows when nothing is open there. */
  readonly idle: Stacks;
  /** Views that were left and stay mounted, the latest first. */
  readonly recent: Stacks;
  readonly history: History;
  readonly nextHistoryKey: number;
  readonly kinds: SurfaceDeclaration;
  readonly tiles: TileVisibility;
  /** Tabs that stay mounted, the latest seen first. */
  readonly keptTiles: readonly string[];
  readonly followKeys: Readonly<Record<string, string | null>>;
  readonly follow: Readonly<Record<string, FollowList>>;
  /** Null until the user went somewhere. */
  readonly cause: NavigationCommand | null;
}

export function initialNavigationState(kinds: SurfaceDeclaration, idle: Stacks): NavigationState {
  const names = Object.keys(kinds.kinds);
  const bySurface = <Value>(valueOf: (name: string) => Value) =>
    Object.fromEntries(names.map((name) => [name, valueOf(name)]));
  const shown = bySurface((name) => idle[name] ?? []);
  return {
    surfaces: bySurface((name) => ({ committed: shown[name]!, pending: null })),
    idle: shown,
    recent: bySurface(() => []),
    history: { entries: [{ key: 'h0', surfaces: shown }], index: 0 },
    nextHistoryKey: 1,
    kinds,
    tiles: {},
    keptTiles: [],
    followKeys: {},
    follow: {},
    cause: null,
  };
}

export const committedStacks = ({ surfaces }: Pick<NavigationState, 'surfaces'>): Stacks =>
  Object.fromEntries(Object.entries(surfaces).map(([name, { committed }]) => [name, committed]));

export const topLink = ({ surfaces }: Pick<NavigationState, 'surfaces'>, surface: string) =>
  surfaces[surface]?.committed.at(-1) ?? null;

export const currentEntry = ({ entries, index }: History): HistoryEntry | undefined => entries[index];
