import type { DrawDiagram } from '../../drawing.ts';
import { recordFigure } from '../../drawing/recordFigure.ts';
import { shapeFigure } from '../../drawing/shapes.ts';
import { drawGraph } from '../../graph/drawGraph.ts';
import { MINOR_SIZE } from '../../text/labels.ts';
import { EMPHASIS, UNDERLINE } from '../../text/runs.ts';
import { parseClassDiagram } from './parse.ts';

/** A star marks what is abstract, a dollar sign what is static. */
const CLASSIFIER = /(?<=\))[*$]|[*$]$/;

export const drawClassDiagram: DrawDiagram = (source, label) => {
  const { classes, notes, styles, ...graph } = parseClassDiagram(source);

  function rowOf(member: string) {
    const classifier = CLASSIFIER.exec(member)?.[0];
    const style = classifier === '*' ? EMPHASIS : classifier === '$' ? UNDERLINE : 0;
    const text = member.replace(CLASSIFIER, '').replace(/\)\s+(?=[^:)]+$)/, '): ');
    return [{ text: label(text, { size: MINOR_SIZE, style, maxWidth: 320, isLiteral: true }) }];
  }

  const nodes = [
    ...classes.map(({ id, parent, name, stereotype, members }) => {
      const { attributes = [], methods = [] } = Object.groupBy(members, (member) =>
        member.includes('(') ? 'methods' : 'attributes',
      );
      const compartments = [attributes.map(rowOf), methods.map(rowOf)];
      return {
        id,
        parent,
        figure: recordFigure({ name, stereotype, compartments, style: styles.styleOf(id) }, label),
      };
    }),
    ...notes.map(({ id, text }) => ({ id, figure: shapeFigure('note', label(text, { size: MINOR_SIZE })) })),
  ];
  return drawGraph({ ...graph, nodes }, label);
};
