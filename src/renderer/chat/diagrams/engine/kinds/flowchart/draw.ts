import type { DrawDiagram } from '../../drawing.ts';
import { shapeFigure } from '../../drawing/shapes.ts';
import { drawGraph } from '../../graph/drawGraph.ts';
import { textStyleOf } from '../../styles/authorStyles.ts';
import { parseFlowchart } from './parse.ts';

export const drawFlowchart: DrawDiagram = (source, label) => {
  const chart = parseFlowchart(source);
  const nodes = chart.nodes.map(({ id, parent, text, shape, style }) => {
    const maxWidth = shape === 'diamond' || shape === 'circle' ? 120 : 200;
    return {
      id,
      parent,
      figure: shapeFigure(shape, label(text, { maxWidth, style: textStyleOf(style) }), style),
    };
  });
  return drawGraph({ ...chart, nodes }, label);
};
