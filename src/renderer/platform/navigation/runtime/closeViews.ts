import type { CommitMode } from '../../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import { type EntrypointLink, linksEqual } from '../entrypointLink.ts';
import { currentEntry, type FollowList, type History, type Stacks } from '../state/navigationState.ts';
import { idleStacks } from './linkAvailability.ts';
import { cancelPending, type NavigationParts } from './navigationParts.ts';
import type { HistoryPresenter } from './presentHistory.ts';

/** Takes the topmost view away. A closed view keeps nothing: opened again, it begins anew. */
export function popSurface(parts: NavigationParts, presenter: HistoryPresenter, surface: string): void {
  const leaving = beginLeaving(parts, presenter, surface);
  if (!leaving) return;
  const { stack, step } = leaving;
  const top = stack.at(-1);
  parts.store.dispatch(
    top ? { kind: 'pop', link: top, ...step } : { kind: 'close', surface, ...step },
    'transition',
  );
  parts.store.dispatch({ kind: 'forget-recent', surface, ...(stack.length > 1 && top && { link: top }) });
}

export function leaveView({ store }: NavigationParts, link: EntrypointLink): void {
  const { surface } = link;
  const { committed = [] } = store.getCanonicalSnapshot().surfaces[surface] ?? {};
  if (!committed.some((shown) => linksEqual(shown, link))) return;
  store.dispatch({ kind: 'pop', link, history: 'push' }, 'transition');
  store.dispatch({ kind: 'forget-recent', surface, link });
}

/** Takes all views of the surface away, in one step of the history. */
export function closeSurface(parts: NavigationParts, presenter: HistoryPresenter, surface: string): void {
  const leaving = beginLeaving(parts, presenter, surface);
  if (!leaving) return;
  parts.store.dispatch({ kind: 'close', surface, ...leaving.step }, 'transition');
  parts.store.dispatch({ kind: 'forget-recent', surface });
}

/** What the surface shows or is about to show, and the step that leads away from it. Null if it shows nothing. */
function beginLeaving(parts: NavigationParts, presenter: HistoryPresenter, surface: string) {
  const { catalog, store } = parts;
  if (!Object.hasOwn(catalog.surfaces.kinds, surface))
    throw new TypeError(`"${surface}" is not a declared surface`);
  const from = presenter.takeOver();
  cancelPending(parts, surface);
  const { surfaces, idle } = store.getCanonicalSnapshot();
  const stack = stackGoingTo(from, surface) ?? surfaces[surface]?.committed ?? [];
  const isIdle = (links: unknown) => structuralEquals(links, idle[surface]);
  if (isIdle(stack) && isIdle(surfaces[surface]?.committed)) return null;
  return { stack, step: { history: 'push' as const, ...(from && { from }) } };
}

const stackGoingTo = (history: History | undefined, surface: string) =>
  history && currentEntry(history)?.surfaces[surface];

/** To be called when the set of views that can be shown has changed. */
export function closeUnavailable(
  parts: NavigationParts,
  presenter: HistoryPresenter,
  wantedPriority: CommitMode = 'transition',
): void {
  const { catalog, store, tilesets, isAvailable, transitions } = parts;
  const priority = transitions.isOn ? wantedPriority : 'default';
  const isClosed = tilesets?.closeUnavailableTabs();
  const isGone = (link: EntrypointLink) => !isAvailable(link, 'facts') || isClosed?.(link) === true;
  const before = store.getCanonicalSnapshot();
  const idle = idleStacks(catalog, isAvailable);
  prune(parts, presenter, { isKept: (link) => !isGone(link), idle });
  for (const [surface, { pending, committed }] of Object.entries(before.surfaces)) {
    if (pending && isGone(pending.link)) cancelPending(parts, surface);
    const wasIdle = structuralEquals(committed, before.idle[surface]);
    if (!committed.some(isGone) && (!wasIdle || structuralEquals(committed, idle[surface]))) continue;
    cancelPending(parts, surface);
    store.dispatch({ kind: 'close', surface, history: 'replace' }, priority);
    store.dispatch({ kind: 'forget-recent', surface });
  }
  prune(parts, presenter, {});
}

/** No step of the history leads to the view any more: what it showed was deleted. */
export function forgetLink(parts: NavigationParts, presenter: HistoryPresenter, link: EntrypointLink): void {
  const { store } = parts;
  const { surface } = link;
  const { committed = [] } = store.getCanonicalSnapshot().surfaces[surface] ?? {};
  if (committed.some((shown) => linksEqual(shown, link))) {
    cancelPending(parts, surface);
    store.dispatch({ kind: 'pop', link, history: 'push' }, 'transition');
  }
  store.dispatch({ kind: 'forget-recent', surface, link });
  prune(parts, presenter, { isKept: (other) => !linksEqual(other, link), dropped: link });
}

export function forgetOthers({ store }: NavigationParts, presenter: HistoryPresenter): void {
  presenter.takeOver();
  const { history, follow, idle } = store.getCanonicalSnapshot();
  const entry = currentEntry(history);
  store.dispatch({
    kind: 'prune-history',
    history: { entries: entry ? [entry] : [], index: 0 },
    follow: Object.fromEntries(Object.keys(follow).map((slot) => [slot, []])),
    idle,
  });
}

function prune(
  { store }: NavigationParts,
  presenter: HistoryPresenter,
  changes: { isKept?(link: EntrypointLink): boolean; dropped?: EntrypointLink; idle?: Stacks },
): void {
  const state = store.getCanonicalSnapshot();
  const { isKept = () => true, dropped, idle = state.idle } = changes;
  const follow = Object.entries(state.follow).map(([slot, list]): [string, FollowList] => [
    slot,
    list.filter(([, link]) => isKept(link)),
  ]);
  const history = presenter.pruned(state.history, { dropped, keepsCurrent: true });
  store.dispatch({ kind: 'prune-history', history, follow: Object.fromEntries(follow), idle });
}
