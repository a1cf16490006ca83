import { sumOf } from '../../../../../../foundation/sumOf.ts';

export interface SankeyNode {
  name: string;
  index: number;
  incoming: SankeyLink[];
  outgoing: SankeyLink[];
  column: number;
  top: number;
}

export interface SankeyLink {
  source: SankeyNode;
  target: SankeyNode;
  value: number;
}

const NODE_GAP = 16;
const RELAXATIONS = 6;

export const flowOf = (links: readonly SankeyLink[]) => sumOf(links.map(({ value }) => value));
export const valueOf = ({ incoming, outgoing }: SankeyNode) => Math.max(flowOf(incoming), flowOf(outgoing));

/** Puts each node one column after the last one that feeds it. False when the links form a circle. */
export function assignColumns(nodes: readonly SankeyNode[]): boolean {
  const waiting = new Map(nodes.map((node) => [node, node.incoming.length]));
  const ready = nodes.filter(({ incoming }) => incoming.length === 0);
  for (const node of ready)
    for (const { target } of node.outgoing) {
      target.column = Math.max(target.column, node.column + 1);
      waiting.set(target, (waiting.get(target) ?? 0) - 1);
      if (waiting.get(target) === 0) ready.push(target);
    }
  return ready.length === nodes.length;
}

/** Stacks each column near the nodes that it is linked with, and orders the links so that they don't cross at a node. */
export function stackNodes(nodes: readonly SankeyNode[]): { scale: number; height: number } {
  const columns = [
    ...Map.groupBy(
      nodes.toSorted((a, b) => a.column - b.column),
      ({ column }) => column,
    ).values(),
  ];
  const height = Math.max(260, 32 * Math.max(...columns.map(({ length }) => length)));
  const scale = Math.min(
    ...columns.map((column) => (height - NODE_GAP * (column.length - 1)) / sumOf(column.map(valueOf))),
  );
  const sizeOf = (node: SankeyNode) => valueOf(node) * scale;
  const middleOf = (node: SankeyNode) => node.top + sizeOf(node) / 2;

  function separate(column: SankeyNode[]): void {
    column.sort((a, b) => middleOf(a) - middleOf(b));
    let edge = 0;
    for (const node of column) {
      node.top = Math.max(node.top, edge);
      edge = node.top + sizeOf(node) + NODE_GAP;
    }
    edge = height;
    for (const node of column.toReversed()) {
      node.top = Math.min(node.top, edge - sizeOf(node));
      edge = node.top - NODE_GAP;
    }
  }

  for (let round = 0; round < RELAXATIONS; round++)
    for (const column of columns) {
      for (const node of column) {
        const links = round === 0 ? node.incoming : [...node.incoming, ...node.outgoing];
        const pull = sumOf(
          links.map(({ source, target, value }) => value * middleOf(source === node ? target : source)),
        );
        node.top = (links.length > 0 ? pull / flowOf(links) : height / 2) - sizeOf(node) / 2;
      }
      separate(column);
    }
  for (const { incoming, outgoing } of nodes) {
    incoming.sort((a, b) => a.source.top - b.source.top);
    outgoing.sort((a, b) => a.target.top - b.target.top);
  }
  return { scale, height };
}
