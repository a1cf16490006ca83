import type { ConnectorLook } from '../drawing/connector.ts';
import type { Figure } from '../drawing/figure.ts';
import type { Direction } from '../geometry.ts';
import type { AuthorStyle } from '../styles/authorStyles.ts';

export interface GraphNode {
  id: string;
  /** The id of its cluster. */
  parent?: string | undefined;
  figure: Figure;
}

export interface GraphCluster {
  id: string;
  parent?: string | undefined;
  title: string;
  /** Heeded when no edge crosses the cluster's frame. */
  direction?: Direction | undefined;
  style?: AuthorStyle;
}

/** Either end may be a cluster. */
export interface GraphEdge extends ConnectorLook {
  from: string;
  to: string;
  text?: string | undefined;
  startText?: string | undefined;
  endText?: string | undefined;
  /** The least number of ranks that it spans. */
  length?: number;
}

/** What the kinds that consist of nodes and edges have in common. No cluster lies within itself. */
export interface Graph {
  direction: Direction;
  nodes: GraphNode[];
  clusters: GraphCluster[];
  edges: GraphEdge[];
}

/** Gives the function from an id to the clusters around it, innermost first. */
export function ancestryOf({ nodes, clusters }: Graph): (id: string) => string[] {
  const parents = new Map([...nodes, ...clusters].map(({ id, parent }) => [id, parent]));
  return (id) => {
    const around: string[] = [];
    for (let parent = parents.get(id); parent !== undefined; parent = parents.get(parent))
      around.push(parent);
    return around;
  };
}
