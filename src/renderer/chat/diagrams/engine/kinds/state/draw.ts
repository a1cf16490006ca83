import type { DrawDiagram } from '../../drawing.ts';
import { shapeFigure } from '../../drawing/shapes.ts';
import { isHorizontal } from '../../geometry.ts';
import { drawGraph } from '../../graph/drawGraph.ts';
import type { Graph } from '../../graph/graph.ts';
import { parseStateDiagram } from './parse.ts';

export const drawStateDiagram: DrawDiagram = (source, label) => {
  const { direction, states, edges, styles } = parseStateDiagram(source);
  const graph: Graph = { direction, nodes: [], clusters: [], edges };
  for (const { id, parent, shape, lines, direction: own } of states.values()) {
    const text = lines.length > 0 ? lines.join('\n') : id;
    const style = styles.styleOf(id);
    if (shape === 'cluster') graph.clusters.push({ id, parent, title: text, direction: own, style });
    else {
      const isUpright = shape === 'bar' && isHorizontal(states.get(parent ?? '')?.direction ?? direction);
      graph.nodes.push({
        id,
        parent,
        figure: shapeFigure(isUpright ? 'uprightBar' : shape, label(text), style),
      });
    }
  }
  return drawGraph(graph, label);
};
