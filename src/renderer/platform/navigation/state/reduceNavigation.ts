import type { HistoryMode } from '../entrypointHandlers.ts';
import { type EntrypointLink, linkKey, linksEqual } from '../entrypointLink.ts';
import { type NavigationCommand, UnknownNavigationCommandError } from './commands.ts';
import { type FollowMappers, followedLink, followKeysOf, swapFollowKeys } from './followKeys.ts';
import { installEntries, recordHistoryEntry, recordSurfaces } from './history.ts';
import { keptTilesAfter } from './keptTiles.ts';
import {
  currentEntry,
  type History,
  type NavigationState,
  type PendingOpen,
  type Stack,
  topLink,
} from './navigationState.ts';
import { recentAfter } from './recentViews.ts';

export type NavigationReducer = (state: NavigationState, command: NavigationCommand) => NavigationState;

/** A surface that follows another one changes together with it. */
export const createNavigationReducer =
  (mappers: FollowMappers): NavigationReducer =>
  (state, command) => {
    const next = reduceOne(state, command);
    if (next === state || Object.keys(mappers).length === 0) return next;
    const [before, after] = [followKeysOf(state, mappers), followKeysOf(next, mappers)];
    const moved = Object.keys(after).filter((slot) => after[slot] !== before[slot]);
    const keys = { ...next.followKeys, ...Object.fromEntries(moved.map((slot) => [slot, after[slot]!])) };
    const recalled = Object.fromEntries(
      moved.flatMap((slot) => {
        const link = followedLink(next.follow[slot], keys[slot] ?? null);
        return link ? [[slot, [link]]] : [];
      }),
    );
    // An entry of the history already says what the following surfaces showed.
    const swap = command.kind !== 'present' && command.kind !== 'install-history';
    const followed = swapFollowKeys(next, { keys, swap, recalled });
    const isSwapped = swap && moved.length > 0 && next.cause === command;
    return isSwapped ? { ...followed, cause: { kind: 'follow', cause: command } } : followed;
  };

function reduceOne(state: NavigationState, command: NavigationCommand): NavigationState {
  switch (command.kind) {
    case 'open':
    case 'push': {
      const { link, history, from } = command;
      const base = from ? showHistory(state, from) : state;
      const below = command.kind === 'push' ? stackUnder(base, link) : [];
      const openedOver = topLink(base, link.surface) ? undefined : surfaceInSight(base, link.surface);
      return show(base, link.surface, [...below, link], { history, openedOver, command });
    }
    case 'pop': {
      const { link, history, from } = command;
      const base = from ? showHistory(state, from) : state;
      const left = (base.surfaces[link.surface]?.committed ?? []).filter((other) => !linksEqual(other, link));
      const stack = left.length > 0 ? left : idleOf(base, link.surface);
      return show(base, link.surface, stack, { history, command });
    }
    case 'close': {
      const { surface, history, from } = command;
      const base = from ? showHistory(state, from) : state;
      return show(base, surface, idleOf(base, surface), { history, command });
    }
    case 'present':
      return { ...showHistory(state, command.history), cause: command };
    case 'follow':
      return reduceOne(state, command.cause);
    case 'open-pending':
      return withPending(state, command.surface, command.pending);
    case 'cancel-pending':
      return withPending(state, command.surface, null);
    case 'prune-history':
      return { ...state, history: command.history, follow: command.follow, idle: command.idle };
    case 'install-history': {
      const installed = installEntries(state, command.entries, command.target);
      const follow = { ...installed.follow, ...command.follow };
      return installed === state ? state : showHistory({ ...installed, follow }, installed.history);
    }
    case 'forget-recent':
      return forgetRecent(state, command.surface, command.link);
    case 'tiles': {
      const { tiles, removals } = command;
      const next = { ...state, tiles, keptTiles: keptTilesAfter(state.keptTiles, tiles) };
      return removals.reduce((left, { tilesetId, isClose }) => {
        const history = isClose ? 'push' : 'replace';
        return withoutTileset(left, tilesetId, { history, command });
      }, next);
    }
    case 'record-tiles':
      return recordHistoryEntry(state, command.tiles, command.history);
    case 'retarget-tiles':
      return retargetTiles(state, command);
    case 'rekey':
      return rekey(state, command);
    default:
      throw new UnknownNavigationCommandError(command);
  }
}

interface Change {
  readonly history: HistoryMode;
  readonly openedOver?: string | undefined;
  readonly command: NavigationCommand;
}

function show(
  state: NavigationState,
  surface: string,
  committed: Stack,
  { history, openedOver, command }: Change,
): NavigationState {
  const surfaces = { ...state.surfaces, [surface]: { committed, pending: null } };
  const next = { ...state, surfaces, recent: recentAfter(state, surfaces), cause: command };
  return recordSurfaces(next, history, openedOver);
}

/** A view is never twice in a stack: opened again, it comes to the top. */
const stackUnder = ({ surfaces, kinds }: NavigationState, link: EntrypointLink): Stack =>
  kinds.kinds[link.surface] === 'stack'
    ? (surfaces[link.surface]?.committed ?? []).filter((other) => !linksEqual(other, link))
    : [];

const idleOf = ({ idle }: NavigationState, surface: string): Stack => idle[surface] ?? [];

const surfaceInSight = (state: NavigationState, except: string): string | undefined =>
  Object.keys(state.surfaces).findLast((name) => name !== except && topLink(state, name));

function showHistory(state: NavigationState, history: History): NavigationState {
  const entry = currentEntry(history);
  if (!entry) return { ...state, history };
  const surfaces = Object.fromEntries(
    Object.keys(state.surfaces).map((name) => [
      name,
      { committed: entry.surfaces[name] ?? idleOf(state, name), pending: null },
    ]),
  );
  return { ...state, history, surfaces, recent: recentAfter(state, surfaces) };
}

function withPending(state: NavigationState, surface: string, pending: PendingOpen | null): NavigationState {
  const current = state.surfaces[surface];
  if (!current || current.pending === pending) return state;
  return { ...state, surfaces: { ...state.surfaces, [surface]: { ...current, pending } } };
}

function forgetRecent(state: NavigationState, surface: string, link?: EntrypointLink): NavigationState {
  const recent = state.recent[surface] ?? [];
  const left = link ? recent.filter((other) => !linksEqual(other, link)) : [];
  return left.length === recent.length ? state : { ...state, recent: { ...state.recent, [surface]: left } };
}

/** A tileset's id is the key of the link that shows it. */
function withoutTileset(before: NavigationState, tilesetId: string, change: Change): NavigationState {
  const isOther = (link: EntrypointLink) => linkKey(link) !== tilesetId;
  const follow = Object.entries(before.follow).map(
    ([slot, list]) => [slot, list.filter(([, link]) => isOther(link))] as const,
  );
  const state = { ...before, follow: Object.fromEntries(follow) };
  const surface = Object.keys(state.surfaces).find((name) =>
    state.surfaces[name]?.committed.some((link) => !isOther(link)),
  );
  if (surface === undefined) return state;
  const left = state.surfaces[surface]!.committed.filter(isOther);
  return show(state, surface, left.length > 0 ? left : idleOf(state, surface), change);
}

function retargetTiles(
  state: NavigationState,
  { from, to, tilesets }: Extract<NavigationCommand, { kind: 'retarget-tiles' }>,
): NavigationState {
  const entries = state.history.entries.map((entry) => {
    const moved = Object.entries(entry.tiles ?? {}).filter(
      ([id, { tab }]) => tab === from && tilesets.includes(id),
    );
    if (moved.length === 0) return entry;
    const tiles = Object.fromEntries(moved.map(([id, tile]) => [id, { ...tile, tab: to }]));
    return { ...entry, tiles: { ...entry.tiles, ...tiles } };
  });
  const keptTiles = state.keptTiles.map((text) => (text === from ? to : text));
  return { ...state, history: { ...state.history, entries }, keptTiles };
}

function rekey(
  state: NavigationState,
  { surface, from, to, carried }: Extract<NavigationCommand, { kind: 'rekey' }>,
): NavigationState {
  const list = state.follow[surface] ?? [];
  const link = carried === undefined ? followedLink(list, from) : carried;
  const others = list.filter(([key]) => key !== from && (key !== to || !link));
  const follow = { ...state.follow, [surface]: link ? [...others, [to, link] as const] : others };
  const isCurrent = state.followKeys[surface] === from;
  const next = {
    ...state,
    follow,
    followKeys: isCurrent ? { ...state.followKeys, [surface]: to } : state.followKeys,
  };
  if (!isCurrent || !carried) return next;
  const surfaces = { ...state.surfaces, [surface]: { committed: [carried], pending: null } };
  return recordSurfaces({ ...next, surfaces, recent: recentAfter(state, surfaces) }, 'replace');
}
