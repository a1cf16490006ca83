import { type EntrypointLink, linksEqual } from '../entrypointLink.ts';
import { mergeEqualEntries } from '../state/history.ts';
import type { History, HistoryEntry, Stacks } from '../state/navigationState.ts';

export interface PruneOptions {
  readonly idle: Stacks;
  isShowable(link: EntrypointLink): boolean;
  /** Leads a step to where its content is now. */
  readonly relocate?: ((entry: HistoryEntry, previous: HistoryEntry | undefined) => HistoryEntry) | undefined;
  /** A view that no step may lead to any more. */
  readonly dropped?: EntrypointLink | undefined;
  /** The current step is what the surfaces show, so it stays as it is. */
  readonly keepsCurrent?: boolean;
}

/**
 * Leaves out the steps that lead nowhere any more. If the current one is among them, the one before it becomes current.
 */
export function pruneHistory(history: History, options: PruneOptions): History {
  const { idle, isShowable, relocate = (entry) => entry, dropped, keepsCurrent } = options;
  const entries: HistoryEntry[] = [];
  let index = 0;
  for (const [at, entry] of history.entries.entries()) {
    const isKept = keepsCurrent && at === history.index;
    const next = isKept
      ? entry
      : relocate(dropped ? withoutLink(entry, dropped, idle) : entry, entries.at(-1));
    if (isKept || Object.values(next.surfaces).every((stack) => stack.every(isShowable))) entries.push(next);
    if (at === history.index) index = Math.max(0, entries.length - 1);
  }
  const isSame =
    entries.length === history.entries.length && entries.every((entry, at) => entry === history.entries[at]);
  return isSame ? history : mergeEqualEntries({ entries, index });
}

function withoutLink(entry: HistoryEntry, link: EntrypointLink, idle: Stacks): HistoryEntry {
  const stack = entry.surfaces[link.surface];
  const left = stack?.filter((other) => !linksEqual(other, link));
  if (!stack || left?.length === stack.length) return entry;
  const shown = left?.length ? left : (idle[link.surface] ?? []);
  return { ...entry, surfaces: { ...entry.surfaces, [link.surface]: shown } };
}
