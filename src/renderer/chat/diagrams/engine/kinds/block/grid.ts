import { clamp } from '../../../../../../foundation/clamp.ts';
import { sumOf } from '../../../../../../foundation/sumOf.ts';
import { getOrAdd } from '../../getOrAdd.ts';
import type { Frame } from '../../geometry.ts';

export interface GridNode extends Frame {
  /** 0 or less for no limit. */
  columns: number;
  children: GridNode[];
  span: number;
  col: number;
  row: number;
  /** The natural width and height. */
  nw: number;
  nh: number;
  /** It takes cells, but has no size. */
  space: boolean;
  /** The height of its own header. */
  head: number;
  cols: number;
  heights: number[];
  /** Extra space after a row, and before a column. Replaced, never written to. */
  rowGaps: readonly number[];
  colGaps: readonly number[];
}

const MOST_SPAN = 64;

export const gridNode = (given: Partial<GridNode> = {}): GridNode => ({
  x: 0,
  y: 0,
  w: 0,
  h: 0,
  columns: 0,
  children: [],
  span: 1,
  col: 0,
  row: 0,
  nw: 0,
  nh: 0,
  space: false,
  head: 0,
  cols: 0,
  heights: [],
  rowGaps: [],
  colGaps: [],
  ...given,
});

/** The children must have been measured. */
export function measureBlockGrid(node: GridNode, gap: number, inset: number): void {
  const { columns, children } = node;
  let cell = 0;
  for (const child of children) {
    child.col = columns > 0 ? cell % columns : cell;
    child.row = columns > 0 ? Math.floor(cell / columns) : 0;
    child.span = clamp(child.span, 1, Math.min(MOST_SPAN, columns > 0 ? columns - child.col : Infinity));
    cell += child.span;
  }
  const sized = children.filter(({ space }) => !space);
  const widest = Math.max(0, ...sized.map(({ nw, span }) => (nw - gap * (span - 1)) / span));
  const tallestOf = (nodes: readonly GridNode[]) => Math.max(0, ...nodes.map(({ nh }) => nh));
  node.heights = [...Map.groupBy(children, ({ row }) => row).values()].map((row) =>
    tallestOf(row.some((child) => child.children.length === 0) ? sized : row),
  );
  node.cols = Math.max(1, ...children.map(({ col, span }) => col + span));
  node.nw = Math.max(node.nw, node.cols * widest + (node.cols - 1) * gap + sumOf(node.colGaps) + 2 * inset);
  node.nh =
    sumOf(node.heights) + (node.heights.length - 1) * gap + sumOf(node.rowGaps) + 2 * inset + node.head;
}

/** The node itself must have been placed. */
export function placeBlockGrid(node: GridNode, gap: number, inset: number): void {
  const { cols, heights, rowGaps, colGaps } = node;
  const columnWidth = (node.w - 2 * inset - (cols - 1) * gap - sumOf(colGaps)) / cols;
  const rowSpace = node.h - 2 * inset - node.head - (heights.length - 1) * gap - sumOf(rowGaps);
  const total = sumOf(heights);
  const shares = heights.map((height) => rowSpace * (total > 0 ? height / total : 1 / heights.length));
  const offsetOf = (col: number) => sumOf(colGaps.slice(0, col + 1));
  for (const child of node.children) {
    const { col, row, span } = child;
    child.w = columnWidth * span + gap * (span - 1) + offsetOf(col + span - 1) - offsetOf(col);
    child.h = shares[row] ?? 0;
    child.x = node.x - node.w / 2 + inset + col * (columnWidth + gap) + offsetOf(col) + child.w / 2;
    child.y =
      node.y -
      node.h / 2 +
      inset +
      node.head +
      sumOf(shares.slice(0, row)) +
      row * gap +
      sumOf(rowGaps.slice(0, row)) +
      child.h / 2;
  }
}

/** The gaps of each container before they were first widened. */
export type GapRecord = Map<GridNode, Pick<GridNode, 'rowGaps' | 'colGaps'>>;

/** Widens the gap that parts two nodes. Of several demands on one gap the largest counts, not their sum. */
export function widenGridGap(
  containers: ReadonlyMap<GridNode, GridNode>,
  first: GridNode,
  second: GridNode,
  isBetweenRows: boolean,
  amount: number,
  record: GapRecord,
): boolean {
  const chainOf = (node: GridNode | undefined): GridNode[] =>
    node ? [node, ...chainOf(containers.get(node))] : [];
  const [aroundFirst, aroundSecond] = [chainOf(first), chainOf(second)];
  const container = aroundSecond.find((node) => aroundFirst.includes(node));
  const [a, b] = [aroundFirst, aroundSecond].map((chain) =>
    chain.find((node) => containers.get(node) === container),
  );
  if (!container || !a || !b) return false;
  if (isBetweenRows ? a.row === b.row : a.col < b.col + b.span && b.col < a.col + a.span) return false;

  const key = isBetweenRows ? 'rowGaps' : 'colGaps';
  const index = isBetweenRows ? Math.max(a.row, b.row) - 1 : Math.max(a.col, b.col);
  const before = getOrAdd(record, container, () => ({
    rowGaps: container.rowGaps,
    colGaps: container.colGaps,
  }))[key];
  const gaps = Array.from(
    { length: isBetweenRows ? container.heights.length : container.cols },
    (_, place) => container[key][place] ?? 0,
  );
  container[key] = gaps.with(index, Math.max(gaps[index] ?? 0, (before[index] ?? 0) + amount));
  return true;
}
