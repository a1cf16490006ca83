import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import type { HistoryMode } from '../entrypointHandlers.ts';
import {
  committedStacks,
  currentEntry,
  type FollowList,
  type History,
  type HistoryEntry,
  type NavigationState,
  type Stacks,
  type Tiles,
} from './navigationState.ts';

const HISTORY_LIMIT = 50;

/** Drops the oldest entries beyond the limit. */
const capped = ({ entries, index }: History): History => {
  const surplus = Math.max(0, entries.length - HISTORY_LIMIT);
  return { entries: entries.slice(surplus), index: Math.max(0, index - surplus) };
};

const withNewEntry = (
  state: NavigationState,
  content: Omit<HistoryEntry, 'key'>,
  later: readonly HistoryEntry[],
): NavigationState => {
  const { entries, index } = state.history;
  const entry = { key: `h${state.nextHistoryKey}`, ...content };
  return {
    ...state,
    history: capped({ entries: [...entries.slice(0, index + 1), entry, ...later], index: index + 1 }),
    nextHistoryKey: state.nextHistoryKey + 1,
  };
};

const withCurrentEntry = (state: NavigationState, entry: HistoryEntry): NavigationState => {
  const { entries, index } = state.history;
  return { ...state, history: { entries: entries.with(index, entry), index } };
};

/** Puts what the surfaces show now into the history. */
export function recordSurfaces(
  state: NavigationState,
  mode: HistoryMode,
  openedOver?: string,
): NavigationState {
  const surfaces = committedStacks(state);
  const current = currentEntry(state.history);
  if (current && structuralEquals(current.surfaces, surfaces)) return state;
  const over = openedOver === undefined ? {} : { openedOver };
  if (current && mode === 'replace') return withCurrentEntry(state, { ...current, surfaces, ...over });
  const tiles = current?.tiles;
  return withNewEntry(state, { surfaces, ...(tiles && { tiles }), ...over }, []);
}

/** Puts the tabs that have the focus into the history. Without a mode, what lies ahead stays reachable. */
export function recordHistoryEntry(
  state: NavigationState,
  given: Tiles,
  mode?: HistoryMode,
): NavigationState {
  const current = currentEntry(state.history);
  if (!current) return state;
  const tiles = structuralEquals(current.tiles ?? {}, given) ? current.tiles : given;
  if (tiles === current.tiles) return state;
  if (mode === 'replace') return withCurrentEntry(state, { ...current, tiles });
  const { surfaces } = current;
  if (mode === 'push') return withNewEntry(state, { surfaces, tiles }, []);

  const { entries, index } = state.history;
  const next = entries[index + 1];
  if (!next || !structuralEquals(next.surfaces, surfaces))
    return withNewEntry(state, { surfaces, tiles }, entries.slice(index + 1));
  return { ...state, history: { entries: entries.with(index + 1, { ...next, tiles }), index: index + 1 } };
}

/** Continues the history with saved entries, and goes to one of them. */
export function installEntries(
  state: NavigationState,
  given: readonly HistoryEntry[],
  target: number,
): NavigationState {
  if (given.length === 0) return state;
  const { history, nextHistoryKey } = state;
  const fresh = given.map((entry, at) => ({
    ...entry,
    surfaces: { ...state.idle, ...entry.surfaces },
    key: `h${nextHistoryKey + at}`,
  }));
  const kept = history.entries.slice(0, history.index + 1);
  const index = kept.length + Math.min(Math.max(0, target), fresh.length - 1);
  return {
    ...state,
    history: capped(mergeEqualEntries({ entries: [...kept, ...fresh], index })),
    nextHistoryKey: nextHistoryKey + fresh.length,
  };
}

/** Merges neighbours that show the same. If one of them is the current entry, it is kept. */
export function mergeEqualEntries(history: History): History {
  const merged: HistoryEntry[] = [];
  let { index } = history;
  for (const [at, entry] of history.entries.entries()) {
    const last = merged.at(-1);
    const isSame = last && structuralEquals(last.surfaces, entry.surfaces) && sameTiles(last, entry);
    if (!isSame) merged.push(entry);
    if (at !== history.index) continue;
    index = merged.length - 1;
    merged[index] = entry;
  }
  return merged.length === history.entries.length ? history : { entries: merged, index };
}

const sameTiles = (one: HistoryEntry, other: HistoryEntry) =>
  structuralEquals(one.tiles ?? {}, other.tiles ?? {});

export interface SavedHistory {
  readonly history: History;
  readonly follow?: Readonly<Record<string, FollowList>>;
}

/** What is worth keeping when the window closes. */
export function savedHistoryOf(state: NavigationState, { withFollow = false } = {}): SavedHistory {
  const { unsaved } = state.kinds;
  const idle: Stacks = Object.fromEntries(unsaved.map((name) => [name, state.idle[name] ?? []]));
  const entries = state.history.entries.map((entry) => ({
    ...entry,
    surfaces: { ...entry.surfaces, ...idle },
  }));
  const history = mergeEqualEntries({ entries, index: state.history.index });
  if (!withFollow) return { history };
  const kept = Object.entries(state.follow).filter(([surface]) => !unsaved.includes(surface));
  return { history, follow: Object.fromEntries(kept) };
}
