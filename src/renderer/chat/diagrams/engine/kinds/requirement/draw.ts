import type { DrawDiagram } from '../../drawing.ts';
import { recordFigure } from '../../drawing/recordFigure.ts';
import { drawGraph } from '../../graph/drawGraph.ts';
import type { GraphEdge } from '../../graph/graph.ts';
import { MINOR_SIZE } from '../../text/labels.ts';
import { parseRequirementDiagram } from './parse.ts';

/** Its texts are markdown, even without the backticks that other kinds want around it. */
export const drawRequirementDiagram: DrawDiagram = (source, label) => {
  const { direction, requirements, relations, styles } = parseRequirementDiagram(source);
  const nodes = requirements.map(({ name, sort, fields }) => {
    const rows = fields.map((field) =>
      field.map((text, column) => ({
        text: label(`\`${text}\``, { size: MINOR_SIZE, maxWidth: 170 }),
        isMinor: column === 0,
      })),
    );
    return {
      id: name,
      figure: recordFigure(
        { name: `\`${name}\``, stereotype: sort, compartments: [rows], style: styles.styleOf(name) },
        label,
      ),
    };
  });
  const edges = relations.map(
    ({ from, to, relation }): GraphEdge => ({
      from,
      to,
      text: `«${relation}»`,
      ...(relation === 'contains' ? { start: 'crossed_ring' } : { line: 'dotted', end: 'open_arrow' }),
    }),
  );
  return drawGraph({ direction, nodes, clusters: [], edges }, label);
};
