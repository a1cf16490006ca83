import { type EntrypointLink, linksEqual } from '../entrypointLink.ts';
import type { SurfaceDeclaration } from '../surfaces.ts';
import {
  currentEntry,
  type FollowList,
  type NavigationState,
  type Stacks,
  topLink,
} from './navigationState.ts';
import { recentAfter } from './recentViews.ts';

/** Gives the key of the following surface's content for a view of the followed one. Null for none. */
export type FollowMapper = (shown: EntrypointLink | null) => string | null;
export type FollowMappers = Readonly<Record<string, FollowMapper>>;
export type FollowKeys = Readonly<Record<string, string | null>>;

export function checkFollowMappers({ follow }: SurfaceDeclaration, mappers: FollowMappers): void {
  for (const slot of Object.keys(follow))
    if (typeof mappers[slot] !== 'function')
      throw new TypeError(
        `Slot "${slot}" follows another slot; createNavigationRuntime needs a follow.${slot} key mapper`,
      );
  for (const slot of Object.keys(mappers))
    if (!Object.hasOwn(follow, slot))
      throw new TypeError(
        `follow.${slot} maps keys for a slot that does not follow; declare it with declareSurfaces({ … }, { follow })`,
      );
}

export const followKeysOf = (state: NavigationState, mappers: FollowMappers): FollowKeys =>
  Object.fromEntries(
    Object.entries(state.kinds.follow).map(([slot, followed]) => [
      slot,
      mappers[slot]?.(topLink(state, followed)) ?? null,
    ]),
  );

export const followedLink = (list: FollowList | undefined, key: string | null): EntrypointLink | undefined =>
  list?.find(([known]) => known === key)?.[1];

export interface FollowChange {
  readonly keys: FollowKeys;
  /** Shows what belongs to the new key. Without it, the surface keeps what it shows. */
  readonly swap: boolean;
  /** What the surfaces showed when they last had these keys. */
  readonly recalled: Stacks;
}

export function swapFollowKeys(
  before: NavigationState,
  { keys, swap, recalled }: FollowChange,
): NavigationState {
  let state = before;
  for (const [slot, key] of Object.entries(keys)) {
    if (!state.surfaces[slot]) continue;
    const isChanged = key !== (before.followKeys[slot] ?? null);
    if (isChanged && swap) state = showRecalled(state, slot, recalled[slot] ?? state.idle[slot] ?? []);
    if (isChanged) state = { ...state, followKeys: { ...state.followKeys, [slot]: key } };
    state = rememberFollowed(state, slot, key);
  }
  return state;
}

function showRecalled(state: NavigationState, slot: string, stack: Stacks[string]): NavigationState {
  const surfaces = { ...state.surfaces, [slot]: { committed: stack, pending: null } };
  const { entries, index } = state.history;
  const entry = currentEntry(state.history);
  if (!entry) return { ...state, surfaces, recent: recentAfter(state, surfaces) };
  const { openedOver, ...rest } = entry;
  const shown = {
    ...rest,
    surfaces: { ...entry.surfaces, [slot]: stack },
    ...(openedOver !== undefined && openedOver !== slot && { openedOver }),
  };
  const history = { entries: entries.with(index, shown), index };
  return { ...state, surfaces, history, recent: recentAfter(state, surfaces) };
}

function rememberFollowed(state: NavigationState, slot: string, key: string | null): NavigationState {
  const bottom = state.surfaces[slot]?.committed[0];
  if (key === null || !bottom) return state;
  const list = state.follow[slot] ?? [];
  const known = followedLink(list, key);
  if (known && linksEqual(known, bottom)) return state;
  const others = list.filter(([other]) => other !== key);
  return { ...state, follow: { ...state.follow, [slot]: [...others, [key, bottom]] } };
}
