import type { Redirect } from '../entrypointHandlers.ts';
import { type EntrypointLink, linksEqual } from '../entrypointLink.ts';
import { currentEntry, type History, type HistoryEntry } from '../state/navigationState.ts';
import { cancelPending, entrypointOf, type NavigationParts } from './navigationParts.ts';
import { type PruneOptions, pruneHistory } from './pruneHistory.ts';
import { REDIRECT_LIMIT, RedirectLimitError } from './redirects.ts';
import type { Ticket } from './tickets.ts';

export interface HistoryPresenter {
  /** Goes some steps back or forward. False when there is nowhere to go, or something came in between. */
  step(delta: number): Promise<boolean>;
  goTo(entryKey: string): Promise<boolean>;
  /** Shows the history's current entry when its views are ready, and lets `install` make it the present one. */
  present(history: History, install: (history: History) => void): Promise<boolean>;
  /** Ends a walk that is still under way, and tells where it was going. */
  takeOver(): History | undefined;
  pruned(history: History, options?: Pick<PruneOptions, 'dropped' | 'keepsCurrent'>): History;
}

export function createHistoryPresenter(
  parts: NavigationParts,
  open: (link: EntrypointLink) => void,
): HistoryPresenter {
  const { catalog, store, tickets, work, tilesets, isAvailable, onEntrypointError } = parts;
  let inFlight: { history: History; tickets: readonly Ticket[] } | null = null;

  /** A walk ends when something else is opened where it was waiting. */
  const flying = () =>
    inFlight?.tickets.every((ticket) => ticket.isCurrent()) ? inFlight.history : undefined;

  const isShowable = (link: EntrypointLink) =>
    isAvailable(link, 'history') && tilesets?.lacksTileset(link) !== true;
  const pruned: HistoryPresenter['pruned'] = (history, options) => {
    const { idle } = store.getCanonicalSnapshot();
    return pruneHistory(history, { idle, isShowable, relocate: tilesets?.relocate, ...options });
  };

  /** What has to run before the entry can be shown, one ticket for each surface. */
  const startLoaders = (entry: HistoryEntry) => {
    const { surfaces } = store.getCanonicalSnapshot();
    return Object.entries(entry.surfaces).flatMap(([surface, stack]) => {
      const ticket = tickets.take(surface);
      const context = { signal: ticket.signal, cause: 'restore' as const, ticket: ticket.number };
      return stack.flatMap((link) => {
        const entrypoint = entrypointOf(parts, link);
        if (!entrypoint) return [];
        work.preload(entrypoint, link, context);
        const isShown = surfaces[surface]?.committed.some((other) => linksEqual(other, link));
        return entrypoint.loader && !isShown
          ? [{ link, ticket, outcome: work.load(entrypoint, link, context) }]
          : [];
      });
    });
  };

  const present = async (
    history: History,
    install: (history: History) => void,
    depth = 0,
  ): Promise<boolean> => {
    const entry = currentEntry(history);
    for (const surface of Object.keys(catalog.surfaces.kinds)) cancelPending(parts, surface);
    inFlight = null;
    if (!entry) return false;
    const commit = (ready: History) => {
      inFlight = null;
      if (tilesets) tilesets.present(currentEntry(ready)?.tiles, () => install(ready));
      else install(ready);
      return true;
    };

    const loaders = startLoaders(entry);
    if (loaders.length === 0) return commit(history);
    const flight = { history, tickets: loaders.map(({ ticket }) => ticket) };
    inFlight = flight;
    const outcomes = await Promise.all(
      loaders.map(async ({ link, outcome }) => ({ link, outcome: await outcome })),
    );
    if (inFlight !== flight || !flying()) return false;
    inFlight = null;

    // Views can have gone while others were loading.
    const still = pruned(history);
    if (currentEntry(still) !== entry) return depth < REDIRECT_LIMIT && present(still, install, depth + 1);
    const redirects: { from: EntrypointLink; redirect: Redirect }[] = [];
    for (const { link, outcome } of outcomes) {
      if (outcome.kind === 'value') continue;
      const isCircle = outcome.kind === 'redirect' && depth + 1 >= REDIRECT_LIMIT;
      if (outcome.kind === 'rejected' || isCircle) {
        const error = outcome.kind === 'rejected' ? outcome.reason : new RedirectLimitError();
        const { entrypointId, surface } = link;
        onEntrypointError({ entrypointId, surface, phase: 'preload', error, source: 'loader' });
        return false;
      }
      if (!isAvailable(outcome.redirect.link)) return false;
      if (outcome.redirect.link.surface !== link.surface) {
        open(outcome.redirect.link);
        return false;
      }
      redirects.push({ from: link, redirect: outcome.redirect });
    }
    if (redirects.length === 0) return commit(still);
    const rewritten = redirects.reduce(
      (next, { from, redirect }) => withLinkReplaced(next, from, redirect.link),
      entry,
    );
    return present(
      { entries: still.entries.with(still.index, rewritten), index: still.index },
      install,
      depth + 1,
    );
  };

  const goTo = (find: (history: History) => number): Promise<boolean> => {
    const shown = store.getCanonicalSnapshot().history;
    const awaited = flying();
    const history = awaited ? pruned(awaited) : pruned(shown, { keepsCurrent: true });
    const index = find(history);
    if (index === history.index || !history.entries[index]) return Promise.resolve(false);
    return present({ entries: history.entries, index }, (ready) =>
      store.dispatch({ kind: 'present', history: ready }, 'transition'),
    );
  };

  return {
    step: (delta) => goTo(({ index }) => index + delta),
    goTo: (entryKey) => goTo(({ entries }) => entries.findIndex(({ key }) => key === entryKey)),
    present: (history, install) => present(history, install),
    takeOver() {
      const history = flying();
      inFlight = null;
      return history;
    },
    pruned,
  };
}

function withLinkReplaced(entry: HistoryEntry, from: EntrypointLink, to: EntrypointLink): HistoryEntry {
  const stack = entry.surfaces[from.surface] ?? [];
  const replaced = stack.map((link) => (linksEqual(link, from) ? to : link));
  return { ...entry, surfaces: { ...entry.surfaces, [from.surface]: replaced } };
}
