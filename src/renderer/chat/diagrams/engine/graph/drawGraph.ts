import type { Drawing } from '../drawing.ts';
import type { Labeller } from '../text/labels.ts';
import { closedClusterFigure } from './clusters.ts';
import { drawLevel } from './drawLevel.ts';
import { ancestryOf, type Graph } from './graph.ts';

/** A cluster whose frame no edge crosses is laid out by itself, in its own direction; the rest is laid out together. */
export function drawGraph(graph: Graph, label: Labeller): Drawing {
  let rest = graph;
  const clustersAround = ancestryOf(graph);
  const outermostFirst = graph.clusters.toSorted(
    (a, b) => clustersAround(a.id).length - clustersAround(b.id).length,
  );

  for (const cluster of outermostFirst) {
    if (!rest.clusters.includes(cluster)) continue;
    const isInside = (id: string) => clustersAround(id).includes(cluster.id);
    if (rest.edges.some(({ from, to }) => isInside(from) !== isInside(to))) continue;

    const lifted = <Member extends { id: string; parent?: string | undefined }>(members: Member[]) =>
      members
        .filter(({ id }) => isInside(id))
        .map((member) => (member.parent === cluster.id ? { ...member, parent: undefined } : member));
    const inner = drawGraph(
      {
        direction: cluster.direction ?? graph.direction,
        nodes: lifted(rest.nodes),
        clusters: lifted(rest.clusters),
        edges: rest.edges.filter(({ from }) => isInside(from)),
      },
      label,
    );
    const figure = closedClusterFigure(cluster, inner, graph.direction, label);
    rest = {
      direction: graph.direction,
      nodes: [
        ...rest.nodes.filter(({ id }) => !isInside(id)),
        { id: cluster.id, parent: cluster.parent, figure },
      ],
      clusters: rest.clusters.filter(({ id }) => id !== cluster.id && !isInside(id)),
      edges: rest.edges.filter(({ from }) => !isInside(from)),
    };
  }
  return drawLevel(rest, label);
}
