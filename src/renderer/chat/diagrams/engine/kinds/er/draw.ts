import type { DrawDiagram } from '../../drawing.ts';
import { recordFigure } from '../../drawing/recordFigure.ts';
import { drawGraph } from '../../graph/drawGraph.ts';
import { MINOR_SIZE } from '../../text/labels.ts';
import { STRONG } from '../../text/runs.ts';
import { parseEntityDiagram } from './parse.ts';

export const drawEntityDiagram: DrawDiagram = (source, label) => {
  const { direction, entities, edges, styles } = parseEntityDiagram(source);
  const cell = (text: string, isMinor: boolean, style = 0) => ({
    text: label(text, { size: MINOR_SIZE, style, isLiteral: true }),
    isMinor,
  });
  const nodes = entities.map(({ id, name, attributes }) => {
    const rows = attributes.map((attribute) => [
      cell(attribute.name, false),
      cell(attribute.type, true),
      cell(attribute.keys, true, STRONG),
      cell(attribute.comment, true),
    ]);
    return { id, figure: recordFigure({ name, compartments: [rows], style: styles.styleOf(id) }, label) };
  });
  return drawGraph({ direction, nodes, clusters: [], edges }, label);
};
