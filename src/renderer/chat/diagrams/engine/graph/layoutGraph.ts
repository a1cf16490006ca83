import { type EdgeLabel, Graph as DagreGraph, type GraphLabel, layout, type NodeLabel } from '@dagrejs/dagre';
import { CHART_WIDTH } from '../drawing.ts';
import { type LayoutEdge, type LayoutNode, packComponents } from '../drawing/packComponents.ts';
import { boxAround, boxOf, type Direction, type Frame, frameOf, isHorizontal } from '../geometry.ts';

export interface Placement {
  direction: Direction;
  /** Clusters are nodes too, and get their size from the layout. */
  nodes: (LayoutNode & { header?: { depth: number; length: number } })[];
  /** Edges between nodes that aren't clusters, without loops. */
  edges: (LayoutEdge & { length: number })[];
  rankGap: number;
}

const NODE_GAP = 28;
export const CLUSTER_PADDING = 14;

/** Writes positions, routes and the sizes of clusters into the placement. */
export function layoutGraph(placement: Placement): void {
  const { direction, nodes, edges, rankGap } = placement;
  const graph = new DagreGraph<GraphLabel, NodeLabel, EdgeLabel>({
    multigraph: true,
    compound: nodes.some(({ header }) => header),
  });
  graph.setGraph({ rankdir: direction, nodesep: NODE_GAP, edgesep: 18, ranksep: rankGap });
  // The library keeps ids as keys of objects, so those of the author stay out of it. The first node of a loop comes on
  // top, but of branches that could as well change places, the last comes first.
  for (const [index, { w, h }] of nodes.entries()) graph.setNode(`n${index}`, { width: w, height: h });
  for (const [index, { parent }] of nodes.entries())
    if (parent >= 0) graph.setParent(`n${index}`, `n${parent}`);
  for (const [index, { src, dst, label, length }] of [...edges.entries()].reverse())
    graph.setEdge(
      `n${src}`,
      `n${dst}`,
      { width: label.w, height: label.h, labelpos: 'c', minlen: length },
      `e${index}`,
    );
  layout(graph, { useDynamic: false });

  for (const [index, node] of nodes.entries()) {
    const { x = 0, y = 0, width, height } = graph.node(`n${index}`);
    Object.assign(node, { x, y, w: width, h: height });
  }
  for (const [index, edge] of edges.entries()) {
    const { points = [], x = 0, y = 0 } = graph.edge(`n${edge.src}`, `n${edge.dst}`, `e${index}`);
    edge.route = points.map((point) => ({ ...point }));
    Object.assign(edge.label, { x, y });
  }
  makeRoomForHeaders(placement);
  packComponents(nodes, edges, CHART_WIDTH, NODE_GAP);
}

/** The layout knows nothing of a cluster's title, so the drawing is pulled apart where one doesn't fit. */
function makeRoomForHeaders(placement: Placement): void {
  const [across, along] = isHorizontal(placement.direction) ? (['x', 'y'] as const) : (['y', 'x'] as const);
  for (const [index, cluster] of placement.nodes.entries()) {
    if (!cluster.header) continue;
    const members = frameOf(boxAround(placement.nodes.filter(({ parent }) => parent === index).map(boxOf)));
    const room = spanOf(members, across).start - spanOf(cluster, across).start;
    openGap(
      placement,
      across,
      spanOf(cluster, across).start + 0.5,
      cluster.header.depth + CLUSTER_PADDING - room,
    );
    const missing = cluster.header.length - spanOf(cluster, along).size;
    openGap(placement, along, spanOf(cluster, along).start + 0.5, missing / 2);
    openGap(placement, along, spanOf(cluster, along).end - 0.5, missing / 2);
  }
}

function spanOf(frame: Frame, axis: 'x' | 'y') {
  const size = axis === 'x' ? frame.w : frame.h;
  return { start: frame[axis] - size / 2, end: frame[axis] + size / 2, size };
}

function openGap({ nodes, edges }: Placement, axis: 'x' | 'y', at: number, amount: number): void {
  if (amount <= 0) return;
  for (const node of nodes) {
    const { start, end } = spanOf(node, axis);
    if (node.header && start <= at && end > at) {
      node[axis] += amount / 2;
      node[axis === 'x' ? 'w' : 'h'] += amount;
    } else if (node[axis] > at) node[axis] += amount;
  }
  for (const point of edges.flatMap(({ route, label }) => [label, ...route]))
    if (point[axis] > at) point[axis] += amount;
}
