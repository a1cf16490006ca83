import { between, type Box, boxOf, cornersOf, crossingOf, type Point } from '../../geometry.ts';
import { type GapRecord, type GridNode, measureBlockGrid, placeBlockGrid, widenGridGap } from './grid.ts';
import { type LabelledSegment, spreadEdgeLabels } from './spreadLabels.ts';

export interface BlockLink {
  source: GridNode;
  target: GridNode;
  label: LabelledSegment['label'];
}

const GAP = 10;
const INSET = 10;
/** How much of an edge has to be seen beside its label. */
const VISIBLE_LENGTH = 30;

/** Places the grid twice: the first time shows which gaps are too narrow for the edges across them. */
export function layoutBlocks<Link extends BlockLink>(
  root: GridNode,
  links: readonly Link[],
): (Link & LabelledSegment)[] {
  const containers = new Map<GridNode, GridNode>();
  const insetOf = (node: GridNode) => (node === root ? 0 : INSET);
  function measure(node: GridNode): void {
    for (const child of node.children) {
      containers.set(child, node);
      measure(child);
    }
    if (node.children.length > 0) measureBlockGrid(node, GAP, insetOf(node));
  }
  function place(node: GridNode): void {
    placeBlockGrid(node, GAP, insetOf(node));
    node.children.forEach(place);
  }

  function arrange() {
    measure(root);
    place(Object.assign(root, { w: root.nw, h: root.nh }));
    const obstacles = [...containers.keys()]
      .filter(({ space, children }) => !space && children.length === 0)
      .map(boxOf);
    const indexes = new Map([...containers.keys()].map((node, index) => [node, index]));
    const bundles = Map.groupBy(links, ({ source, target }) =>
      [source, target]
        .map((node) => indexes.get(node) ?? 0)
        .sort((a, b) => a - b)
        .join(),
    );
    return [...bundles.values()].map((bundle) => {
      const segments = bundle.map((link, index) => ({
        ...link,
        ...segmentOf(link, (index - (bundle.length - 1) / 2) * 12),
      }));
      return {
        segments,
        missing: spreadEdgeLabels(
          segments.filter(({ label }) => label.width > 0),
          obstacles,
        ),
      };
    });
  }

  const record: GapRecord = new Map();
  for (const { segments, missing } of arrange())
    for (const { source, target, from, to, label } of segments) {
      const [a, b] = [boxOf(source), boxOf(target)];
      const isBetweenRows = a.bottom <= b.top || b.bottom <= a.top;
      const shortfall =
        (isBetweenRows ? label.height - Math.abs(to.y - from.y) : label.width - Math.abs(to.x - from.x)) +
        VISIBLE_LENGTH;
      if (Math.max(missing, shortfall) > 0)
        widenGridGap(
          containers,
          source,
          target,
          isBetweenRows,
          Math.max(missing && missing + 1, shortfall),
          record,
        );
    }
  return arrange().flatMap(({ segments }) => segments);
}

/** Straight across where the two blocks face each other, or else from centre to centre. */
function segmentOf({ source, target }: BlockLink, aside: number): Omit<LabelledSegment, 'label'> {
  const [a, b] = [boxOf(source), boxOf(target)];
  const shared = (low: keyof Box, high: keyof Box) => {
    const [start, end] = [Math.max(a[low], b[low]), Math.min(a[high], b[high])];
    return end - start > 1 ? (start + end) / 2 + aside : undefined;
  };
  const [x, y] = [shared('left', 'right'), shared('top', 'bottom')];
  const inner = (node: GridNode): Point => ({ x: x ?? node.x, y: y ?? node.y });
  const from = crossingOf(inner(source), inner(target), cornersOf(a)) ?? inner(source);
  const to = crossingOf(inner(target), inner(source), cornersOf(b)) ?? inner(target);
  const middle = between(from, to, 0.5);
  return { from, to, lx: middle.x, ly: middle.y };
}
