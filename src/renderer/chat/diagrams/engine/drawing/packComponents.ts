import { boxAround, boxOf, type Frame, frameOf, type Point } from '../geometry.ts';

export interface LayoutNode extends Frame {
  /** The index of its cluster, or negative for none. */
  parent: number;
}

export interface LayoutEdge {
  src: number;
  dst: number;
  route: Point[];
  /** Without a width when the edge has no label. */
  label: Frame;
}

/** Moves the disconnected parts of a graph into rows, if that makes the drawing narrower. */
export function packComponents(
  nodes: readonly LayoutNode[],
  edges: readonly LayoutEdge[],
  maxWidth: number,
  gap: number,
): { width: number; height: number } | undefined {
  const rootOf = joinComponents(nodes, edges);
  const edgesByRoot = Map.groupBy(edges, ({ src }) => rootOf(src));
  const components = [...Map.groupBy(nodes, (_, index) => rootOf(index))].map(([root, members]) => {
    const own = edgesByRoot.get(root) ?? [];
    const frames = [...members, ...own.map(({ label }) => label).filter(({ w }) => w > 0)];
    const points = own.flatMap(({ route }) => route);
    return { movables: [...frames, ...points], box: boxAround([...frames.map(boxOf), ...points]) };
  });
  if (components.length < 2) return undefined;

  const size = { width: 0, height: 0 };
  let [left, top] = [0, 0];
  const moves = components.map(({ movables, box }) => {
    const { w, h } = frameOf(box);
    if (left > 0 && left + w > maxWidth) [left, top] = [0, size.height + gap];
    const move = { movables, dx: left - box.left, dy: top - box.top };
    size.width = Math.max(size.width, left + w);
    size.height = Math.max(size.height, top + h);
    left += w + gap;
    return move;
  });
  if (size.width >= frameOf(boxAround(components.map(({ box }) => box))).w) return undefined;

  for (const { movables, dx, dy } of moves)
    for (const point of movables) {
      point.x += dx;
      point.y += dy;
    }
  return size;
}

/** Union-find with path halving. Gives the function from a node's index to that of its component. */
function joinComponents(nodes: readonly LayoutNode[], edges: readonly LayoutEdge[]) {
  const links = nodes.map((_, index) => index);
  const linkOf = (index: number) => links[index] ?? index;
  function rootOf(start: number): number {
    let index = start;
    while (linkOf(index) !== index) index = links[index] = linkOf(linkOf(index));
    return index;
  }
  for (const [index, { parent }] of nodes.entries()) if (parent >= 0) links[rootOf(index)] = rootOf(parent);
  for (const { src, dst } of edges) links[rootOf(src)] = rootOf(dst);
  return rootOf;
}
