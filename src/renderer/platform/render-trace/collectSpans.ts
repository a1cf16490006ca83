import type { TraceSpan } from '../../../contracts/host/renderTrace.ts';
import { componentIdOf, type Fiber } from './fibers.ts';

export interface CollectOptions {
  parent: number | null;
  /** At most this many parts of the tree are looked at. */
  fiberCap: number;
  /** A component whose own time is less than this is counted with its parent. */
  floorMs: number;
  nextId(): number;
}

export interface CollectedSpans {
  spans: TraceSpan[];
  folded: number;
  isCapped: boolean;
}

interface OpenSpan {
  id: number;
  parent: number | null;
  startMs: number;
  endMs: number;
  absorbedMs: number;
  children: TraceSpan[];
}

/** What React rendered for one commit. Parts of the tree that stayed as they were aren't entered. */
export function collectSpans(root: Fiber, options: CollectOptions): CollectedSpans {
  const { parent, fiberCap, floorMs, nextId } = options;
  let [visited, folded, isCapped] = [0, 0, false];
  const top: OpenSpan = { id: -1, parent, startMs: 0, endMs: 0, absorbedMs: 0, children: [] };

  /** Answers how long the fiber took, with all below it. */
  const visit = (fiber: Fiber, above: OpenSpan): number => {
    const took = Math.max(0, fiber.actualDuration ?? 0);
    if (visited >= fiberCap) {
      isCapped = true;
      return took;
    }
    visited++;
    const component = componentIdOf(fiber);
    const startMs = fiber.actualStartTime ?? -1;
    const span: OpenSpan | undefined =
      component === undefined || startMs < 0
        ? undefined
        : { id: nextId(), parent: above.id, startMs, endMs: startMs + took, absorbedMs: 0, children: [] };

    let belowMs = 0;
    if (!fiber.alternate || fiber.alternate.child !== fiber.child)
      for (let child = fiber.child; child; child = child.sibling) belowMs += visit(child, span ?? above);
    if (!span || component === undefined) return took;

    const selfMs = Math.max(0, took - belowMs) + span.absorbedMs;
    if (selfMs < floorMs) {
      folded++;
      above.absorbedMs += selfMs;
      for (const child of span.children)
        above.children.push(child.parent === span.id ? { ...child, parent: above.id } : child);
      return took;
    }
    for (const child of span.children) {
      span.startMs = Math.min(span.startMs, child.startMs);
      span.endMs = Math.max(span.endMs, child.startMs + child.durationMs);
    }
    above.children.push(
      {
        id: span.id,
        parent: above.id,
        startMs: span.startMs,
        durationMs: span.endMs - span.startMs,
        selfMs,
        detail: { kind: 'render', component, phase: fiber.alternate ? 'update' : 'mount' },
      },
      ...span.children,
    );
    return took;
  };
  visit(root, top);
  const spans = top.children.map((span) => (span.parent === top.id ? { ...span, parent } : span));
  return { spans, folded, isCapped };
}
