import { linkKey } from '../entrypointLink.ts';
import type { NavigationState, Stacks } from './navigationState.ts';

/** Views that a surface no longer shows stay mounted for a while, so that going back is instant. */
export function recentAfter(before: NavigationState, surfaces: NavigationState['surfaces']): Stacks {
  const { keep } = before.kinds;
  const next = Object.entries(keep).map(([name, count]) => {
    const shown = new Set(surfaces[name]?.committed.map(linkKey));
    const left = [...(before.surfaces[name]?.committed ?? []).toReversed(), ...(before.recent[name] ?? [])];
    const unique = new Map(left.map((link) => [linkKey(link), link]));
    return [name, [...unique.values()].filter((link) => !shown.has(linkKey(link))).slice(0, count)];
  });
  return { ...before.recent, ...Object.fromEntries(next) };
}
