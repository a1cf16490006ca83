import type { TraceRoot } from '../../../contracts/host/renderTrace.ts';
import type { CommitMode } from '../../../foundation/resources/cell.ts';
import type { NavigationState } from '../navigation/state/navigationState.ts';

export type NavigationRoot = TraceRoot & { kind: 'navigation' };

export interface RootNews {
  root: NavigationRoot;
  ticket?: number | undefined;
}

/** A view that stands in its surface now, and is about to be drawn. */
export interface PresentedNote {
  ticket?: number | undefined;
  entrypointId: string;
  surface: string;
  commitClass: CommitMode;
  startMs: number;
}

type Snapshot = Pick<NavigationState, 'surfaces' | 'kinds'>;

/** The traces that a change of the navigation begins. A followed surface speaks for those that follow it. */
export function navigationRootsOf(
  previous: Snapshot,
  next: Snapshot,
  { startMs, commitClass }: { startMs: number; commitClass: CommitMode },
): { roots: RootNews[]; presented: PresentedNote[] } {
  const roots: RootNews[] = [];
  const presented: PresentedNote[] = [];
  const rootOf = (action: 'open' | 'close', surface: string, entrypointId: string): NavigationRoot => ({
    kind: 'navigation',
    action,
    surface,
    entrypointId,
    startMs,
  });

  for (const [surface, { committed, pending }] of Object.entries(next.surfaces)) {
    const before = previous.surfaces[surface];
    if (pending && pending !== before?.pending) {
      roots.push({ root: rootOf('open', surface, pending.link.entrypointId), ticket: pending.ticket });
      continue;
    }
    const [top, oldTop] = [committed.at(-1), before?.committed.at(-1)];
    if (top === oldTop) continue;
    if (top && !before?.committed.includes(top)) {
      const { entrypointId } = top;
      const waited = before?.pending?.link.entrypointId === entrypointId ? before.pending : undefined;
      const ticket = waited?.ticket;
      roots.push({ root: rootOf('open', surface, entrypointId), ticket });
      presented.push({ ticket, entrypointId, surface, commitClass, startMs });
    } else if (oldTop) roots.push({ root: rootOf('close', surface, oldTop.entrypointId) });
  }
  const changed = new Set(roots.map(({ root }) => root.surface));
  return {
    roots: roots.filter(({ root }) => !changed.has(next.kinds.follow[root.surface] ?? '')),
    presented,
  };
}
