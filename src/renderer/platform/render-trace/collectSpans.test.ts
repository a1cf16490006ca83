import { expect, test } from 'vitest';
import { collectSpans } from './collectSpans.ts';
import type { Fiber } from './fibers.ts';

interface Node {
  id?: number;
  took: number;
  below?: readonly Node[];
  /** React hasn't rendered anything below it again. */
  isKept?: boolean;
}

/** The parts of React's tree that tracing reads. */
function fiberOf({ id, took, below = [], isKept = false }: Node, sibling: Fiber | null = null): Fiber {
  const child = below.reduceRight<Fiber | null>((next, node) => fiberOf(node, next), null);
  const type = id === undefined ? 'div' : { traceId: id };
  const fiber: Fiber = {
    type,
    elementType: type,
    child,
    sibling,
    return: null,
    alternate: null,
    actualDuration: took,
    actualStartTime: 1,
  };
  return isKept ? { ...fiber, alternate: { ...fiber } } : fiber;
}

function collect(tree: Node, fiberCap = 100) {
  let last = 0;
  const { spans, ...counts } = collectSpans(fiberOf(tree), {
    parent: 99,
    fiberCap,
    floorMs: 1,
    nextId: () => ++last,
  });
  const componentOf = (id: number | null) => {
    const detail = spans.find((span) => span.id === id)?.detail;
    return detail && 'component' in detail ? detail.component : id;
  };
  return {
    ...counts,
    spans: spans.map(({ id, parent, selfMs }) => [componentOf(id), componentOf(parent), selfMs]),
  };
}

test('a quick component is merged into its parent, which takes over its children', () => {
  const tree = {
    took: 20,
    below: [
      { id: 1, took: 20, below: [{ id: 2, took: 8.5, below: [{ took: 8, below: [{ id: 3, took: 8 }] }] }] },
    ],
  };
  expect(collect(tree)).toMatchObject({
    spans: [
      [1, 99, 12],
      [3, 1, 8],
    ],
    folded: 1,
    isCapped: false,
  });
});

test('subtrees that React hasn’t rendered again are skipped, and a huge tree is read up to a limit', () => {
  const leaf = { id: 2, took: 5 };
  expect(collect({ id: 1, took: 9, isKept: true, below: [leaf] }).spans).toEqual([[1, 99, 9]]);
  expect(collect({ id: 1, took: 9, below: [leaf, { id: 3, took: 3 }] }, 2)).toMatchObject({
    spans: [
      [1, 99, 1],
      [2, 1, 5],
    ],
    isCapped: true,
  });
});
