import { type EntrypointLink, linksEqual, locationTextOf } from '../entrypointLink.ts';
import type { NavigationCommand } from './commands.ts';
import type { History, NavigationState, Stack, Stacks } from './navigationState.ts';

interface NavigationFacts {
  readonly canGoBack: boolean;
  readonly canGoForward: boolean;
  /** The location text of what going back would show. */
  readonly backLocation: string | null;
  readonly forwardLocation: string | null;
  readonly recent: Stacks;
  readonly pending: Readonly<Record<string, EntrypointLink | null>>;
  /** Links that are still being resolved. */
  readonly pendingLinks: Readonly<Record<string, EntrypointLink | null>>;
  readonly keptTiles: readonly string[];
  readonly history: History;
  readonly cause: NavigationCommand | null;
}

/** What components know of the navigation. Each surface's stack stands under the surface's name. */
export type NavigationView = NavigationFacts & { readonly workspace: Stack; readonly overlay: Stack };

export const stackIn = (view: NavigationView, surface: string): Stack =>
  (view as unknown as Stacks)[surface] ?? [];

/** The same object as before when nothing in it changed. */
export function deriveView(previous: NavigationView | null, state: NavigationState): NavigationView {
  const { surfaces, recent, keptTiles, history, cause } = state;
  const names = Object.keys(surfaces);
  const pendingOf = (pick: (name: string) => EntrypointLink | null) =>
    Object.fromEntries(names.map((name) => [name, pick(name)]));
  const pending = pendingOf((name) => surfaces[name]?.pending?.link ?? null);
  const pendingLinks = pendingOf((name) =>
    surfaces[name]?.pending?.resolving ? surfaces[name].pending.link : null,
  );
  if (
    previous?.history === history &&
    previous.recent === recent &&
    previous.keptTiles === keptTiles &&
    previous.cause === cause &&
    names.every(
      (name) =>
        stackIn(previous, name) === surfaces[name]?.committed &&
        previous.pending[name] === pending[name] &&
        previous.pendingLinks[name] === pendingLinks[name],
    )
  )
    return previous;
  const stacks = Object.fromEntries(names.map((name) => [name, surfaces[name]!.committed]));
  const steps = previous?.history === history ? stepsIn(previous) : stepsOf(history);
  const facts = { ...steps, recent, pending, pendingLinks, keptTiles, history, cause };
  return { ...stacks, ...facts } as unknown as NavigationView;
}

const stepsIn = ({ canGoBack, canGoForward, backLocation, forwardLocation }: NavigationView) => ({
  canGoBack,
  canGoForward,
  backLocation,
  forwardLocation,
});

const stepsOf = (history: History) => ({
  canGoBack: history.index > 0,
  canGoForward: history.index < history.entries.length - 1,
  backLocation: locationAt(history, history.index - 1),
  forwardLocation: locationAt(history, history.index + 1),
});

/** The address of the first surface that the step would change, or else of the topmost. */
function locationAt({ entries, index }: History, target: number): string | null {
  const [here, there] = [entries[index], entries[target]];
  if (!here || !there) return null;
  const tops = Object.keys(there.surfaces).flatMap((name) => {
    const link = there.surfaces[name]?.at(-1);
    const before = here.surfaces[name]?.at(-1);
    return link ? [{ link, isNew: !before || !linksEqual(before, link) }] : [];
  });
  const shown = tops.find(({ isNew }) => isNew) ?? tops.at(-1);
  return shown ? locationTextOf(shown.link) : null;
}
