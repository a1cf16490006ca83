import type { DrawDiagram } from '../../drawing.ts';
import { courseAlong, drawConnector } from '../../drawing/connector.ts';
import { drawEdgeLabel, measureEdgeLabel } from '../../drawing/edgeLabel.ts';
import { outlineAt } from '../../drawing/figure.ts';
import { shapeFigure } from '../../drawing/shapes.ts';
import { boxOf, crossingOf, type Point, step, unitVector } from '../../geometry.ts';
import { ink } from '../../palette.ts';
import { shapeAttributes, textColourOf } from '../../styles/authorStyles.ts';
import { movedTo, rect } from '../../svgWriter.ts';
import { MINOR_SIZE } from '../../text/labels.ts';
import { STRONG } from '../../text/runs.ts';
import { writeLabel } from '../../text/svgText.ts';
import type { GridNode } from './grid.ts';
import { layoutBlocks } from './layout.ts';
import { parseBlockDiagram } from './parse.ts';

export const drawBlockDiagram: DrawDiagram = (source, label) => {
  const { root, blocks, edges, styles } = parseBlockDiagram(source);
  const measured = [...blocks.values()].map(({ id, shape, text: written, cell }) => {
    const text = label(written, shape === 'group' ? { size: MINOR_SIZE, style: STRONG } : {});
    const { w, h } = shapeFigure(shape === 'group' ? 'box' : shape, text);
    Object.assign(cell, { nw: w, nh: h, head: shape === 'group' && written ? text.height + 4 : 0 });
    return { shape, text, cell, style: styles.styleOf(id) };
  });
  const cellOf = (id: string) => blocks.get(id)?.cell ?? root;
  const segments = layoutBlocks(
    root,
    edges.map((edge) => {
      const text = measureEdgeLabel(label, edge.text);
      return {
        edge,
        text,
        source: cellOf(edge.from),
        target: cellOf(edge.to),
        label: text ?? { width: 0, height: 0 },
      };
    }),
  );

  const outlines = new Map<GridNode, Point[]>();
  const shapes = measured.map(({ shape, text, cell, style }) => {
    if (shape === 'group')
      return [
        rect(boxOf(cell), { rx: 10, fill: ink.cluster, stroke: ink.border, ...shapeAttributes(style) }),
        writeLabel(
          text,
          { x: cell.x, y: boxOf(cell).top + 7 + text.height / 2 },
          { fill: textColourOf(style) ?? ink.muted },
        ),
      ];
    const keepsProportions = /circle|arrow|diamond/i.test(shape);
    const figure = shapeFigure(shape, text, style, keepsProportions ? undefined : cell);
    outlines.set(cell, outlineAt(figure, cell));
    return movedTo(cell, figure.content);
  });

  /** Moves an edge's end from the side of its cell to the shape within it. */
  const reaching = (cell: GridNode, end: Point, other: Point) =>
    crossingOf(other, step(end, unitVector(other, end), cell.w + cell.h), outlines.get(cell) ?? []) ?? end;
  return {
    content: [
      shapes,
      segments.map(({ edge, source, target, from, to }) =>
        drawConnector(courseAlong([reaching(source, from, to), reaching(target, to, from)], edge), edge),
      ),
      segments.map(({ text, lx, ly }) => text && drawEdgeLabel(text, { x: lx, y: ly })),
    ],
    bounds: boxOf(root),
  };
};
