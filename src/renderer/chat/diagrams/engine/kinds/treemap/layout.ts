import { sumOf } from '../../../../../../foundation/sumOf.ts';
import { type Box, boxAt, grown } from '../../geometry.ts';

export interface TreemapNode<Node> {
  value: number;
  children: readonly Node[];
}

export interface TreemapItem<Node> {
  node: Node;
  parent: TreemapItem<Node> | undefined;
  /** The index of its top-level ancestor. */
  series: number;
  /** With the values of its descendants. */
  value: number;
  children: TreemapItem<Node>[];
  /** The top left corner. */
  x: number;
  y: number;
  w: number;
  h: number;
  headed: boolean;
  header: number;
}

export interface TreemapOptions {
  gap: number;
  header: number;
  /** Height of the header of small groups. */
  short: number;
  /** The inset of a headed group. */
  side: number;
}

/** Parents come before their children. */
export function layoutTreemap<Node extends TreemapNode<Node>>(
  nodes: readonly Node[],
  width: number,
  height: number,
  { gap, header, short, side }: TreemapOptions,
): TreemapItem<Node>[] {
  type Item = TreemapItem<Node>;
  const itemOf = (node: Node, series: number, parent?: Item): Item => ({
    node,
    parent,
    series,
    value: node.value,
    children: [],
    x: 0,
    y: 0,
    w: 0,
    h: 0,
    headed: false,
    header: 0,
  });
  const roots = nodes.map((node, series) => itemOf(node, series));
  const all = [...roots];
  for (const item of all)
    all.push(...(item.children = item.node.children.map((child) => itemOf(child, item.series, item))));
  for (const { parent, value } of all.toReversed()) if (parent) parent.value += value;

  const placed: Item[] = [];
  function layOut(siblings: readonly Item[], area: Box): void {
    const items = siblings.filter(({ value }) => value > 0).sort((a, b) => b.value - a.value);
    const values = items.map(({ value }) => value);
    if (!Number.isFinite(sumOf(values)) || area.right <= area.left || area.bottom <= area.top) return;
    const tiles = squarify(values, grown(area, gap / 2));
    for (const [index, item] of items.entries()) {
      const tile = grown(tiles[index] ?? area, -gap / 2);
      const [x, y] = [Math.min(tile.left, area.right), Math.min(tile.top, area.bottom)];
      placed.push(
        Object.assign(item, { x, y, w: Math.max(0, tile.right - x), h: Math.max(0, tile.bottom - y) }),
      );
    }
  }

  layOut(roots, boxAt(0, 0, width, height));
  for (const item of placed) {
    if (item.children.length === 0) continue;
    const { x, y, w, h } = item;
    const band = h - header - side >= 12 ? header : short;
    item.headed = w > Math.max(24, 2 * side) && h - band - side >= 8;
    item.header = item.headed ? band : 0;
    layOut(
      item.children,
      item.headed ? boxAt(x + side, y + band, w - 2 * side, h - band - side) : boxAt(x, y, w, h),
    );
  }
  return placed;
}

/** Fills strips along the shorter side, adding tiles to each for as long as that makes them squarer. */
function squarify(values: readonly number[], area: Box): Box[] {
  const tiles: Box[] = [];
  const free = { ...area };
  while (tiles.length < values.length) {
    const rest = values.slice(tiles.length);
    const [w, h] = [free.right - free.left, free.bottom - free.top];
    const [length, depth] = [Math.min(w, h), Math.max(w, h) / sumOf(rest)];
    const worstRatio = (strip: number[]) => {
      const ratios = strip.map((value) => (depth * sumOf(strip) ** 2) / (length * value));
      return Math.max(...ratios, ...ratios.map((ratio) => 1 / ratio));
    };
    let count = 1;
    while (count < rest.length && worstRatio(rest.slice(0, count + 1)) <= worstRatio(rest.slice(0, count)))
      count++;

    const strip = rest.slice(0, count);
    const thickness = depth * sumOf(strip);
    let offset = 0;
    for (const value of strip) {
      const size = (length * value) / sumOf(strip);
      tiles.push(
        w >= h
          ? boxAt(free.left, free.top + offset, thickness, size)
          : boxAt(free.left + offset, free.top, size, thickness),
      );
      offset += size;
    }
    free[w >= h ? 'left' : 'top'] += thickness;
  }
  return tiles;
}
