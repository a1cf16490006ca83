import { invariant } from '../../../../../foundation/errors/invariant.ts';
import type { Drawing } from '../drawing.ts';
import { courseAlong } from '../drawing/connector.ts';
import { measureEdgeLabel } from '../drawing/edgeLabel.ts';
import { markerLengths } from '../drawing/markers.ts';
import { drawSelfLoop, loopReach } from '../drawing/selfLoop.ts';
import { boxAround, boxAt, boxOf, isHorizontal, ORIGIN, type Point } from '../geometry.ts';
import { movedTo } from '../svgWriter.ts';
import type { Labeller } from '../text/labels.ts';
import { clusterHeader, drawClusterGround } from './clusters.ts';
import { drawEdge } from './drawEdge.ts';
import { ancestryOf, type Graph, type GraphEdge } from './graph.ts';
import { layoutGraph } from './layoutGraph.ts';
import { leaving } from './routeEnds.ts';

const LOOP_REACH = 28;

/** Lays out and draws a graph in which every cluster has a node somewhere inside. */
export function drawLevel(graph: Graph, label: Labeller): Drawing {
  const { direction } = graph;
  if (graph.nodes.length === 0) return { content: null, bounds: boxAt(0, 0, 0, 0) };
  const hangsBelow = isHorizontal(direction);
  const indexes = new Map([...graph.clusters, ...graph.nodes].map(({ id }, index) => [id, index]));
  const indexOf = (id: string | undefined) => (id === undefined ? -1 : (indexes.get(id) ?? -1));
  const labelSize = ({ text }: GraphEdge) => {
    const block = measureEdgeLabel(label, text);
    return block ? { w: block.width + 8, h: block.height } : { w: 0, h: 0 };
  };

  // The layout takes no edge that ends at a cluster: it is tied to a node inside, and cut at the frame later.
  const clustersAround = ancestryOf(graph);
  const nodesIn = (id: string) =>
    graph.nodes.filter((node) => node.id === id || clustersAround(node.id).includes(id));
  const tied = graph.edges.map((edge) => ({
    edge,
    src: indexOf(nodesIn(edge.from).at(-1)?.id),
    dst: indexOf(nodesIn(edge.to)[0]?.id),
  }));
  const isLoop = ({ edge, src, dst }: (typeof tied)[number]) => edge.from === edge.to || src === dst;
  const loops = Map.groupBy(
    tied.filter(isLoop).map(({ edge }) => edge),
    ({ from }) => from,
  );
  const edges = tied
    .filter((tie) => !isLoop(tie))
    .map((tie) => ({
      ...tie,
      route: [] as Point[],
      label: { ...ORIGIN, ...labelSize(tie.edge) },
      length: tie.edge.length ?? 1,
    }));

  const clusters = graph.clusters.map((cluster) => ({
    ...ORIGIN,
    w: 0,
    h: 0,
    parent: indexOf(cluster.parent),
    header: clusterHeader(cluster, direction, label),
  }));
  const nodes = graph.nodes.map(({ id, parent, figure }) => {
    const reaches = (loops.get(id) ?? []).map(
      (loop, index) => loopReach(LOOP_REACH, index) + labelSize(loop)[hangsBelow ? 'h' : 'w'],
    );
    const room = 2 * Math.max(0, ...reaches);
    return {
      ...ORIGIN,
      w: figure.w + (hangsBelow ? 0 : room),
      h: figure.h + (hangsBelow ? room : 0),
      parent: indexOf(parent),
      figure,
    };
  });
  const members = [...clusters, ...nodes];
  const hasLongEnds = graph.edges.some(
    ({ start = 'none', startText, endText }) => start !== 'none' || startText || endText,
  );
  layoutGraph({ direction, nodes: members, edges, rankGap: hasLongEnds ? 72 : 40 });

  function placed(id: string) {
    const member = members[indexOf(id)];
    invariant(member, 'An edge ends at a node that the graph lacks');
    const { w, h, outline } = 'figure' in member ? member.figure : { ...member, outline: undefined };
    return { x: member.x, y: member.y, w, h, outline };
  }
  const clusterBoxes = clusters.map(boxOf);

  const drawnEdges = edges.map(({ edge, src, dst, route, label: labelCentre }) => {
    const centres = [members[src] ?? ORIGIN, ...route.slice(1, -1), members[dst] ?? ORIGIN];
    const fromStart = leaving(centres, placed(edge.from), edge.start);
    const points = leaving(fromStart.toReversed(), placed(edge.to), edge.end).toReversed();
    return drawEdge(edge, courseAlong(points, edge), labelCentre, clusterBoxes, label);
  });
  const drawnLoops = [...loops].flatMap(([id, own]) => {
    // The loops of a node lie around each other, so the outermost bears all their labels.
    const text = own
      .map((edge) => edge.text)
      .filter(Boolean)
      .join('\n');
    return own.map((edge, index) => {
      const shown = { ...edge, text: index === own.length - 1 ? text : undefined };
      const { w, h } = labelSize(shown);
      const loop = drawSelfLoop(placed(id), {
        index,
        hangsBelow,
        baseReach: LOOP_REACH,
        pullBack: markerLengths[edge.end ?? 'none'],
        labelW: w,
        labelH: h,
      });
      return drawEdge(shown, loop, loop.labelCentre, clusterBoxes, label);
    });
  });
  const lines = [...drawnEdges, ...drawnLoops];

  return {
    content: [
      clusters.map(drawClusterGround),
      lines.map(({ content }) => content),
      clusters.map((cluster) => cluster.header.draw(cluster)),
      nodes.map((node) => movedTo(node, node.figure.content)),
      lines.map(({ labels }) => labels),
    ],
    bounds: boxAround([
      ...clusterBoxes,
      ...graph.nodes.map(({ id }) => boxOf(placed(id))),
      ...lines.map(({ bounds }) => bounds),
    ]),
  };
}
