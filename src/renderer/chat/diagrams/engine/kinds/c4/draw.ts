import { sumOf } from '../../../../../../foundation/sumOf.ts';
import type { DrawDiagram } from '../../drawing.ts';
import type { Figure } from '../../drawing/figure.ts';
import { type ShapeName, shapeFigure } from '../../drawing/shapes.ts';
import { drawGraph } from '../../graph/drawGraph.ts';
import { ink, plainSurface, tintedSurface } from '../../palette.ts';
import { textColourOf } from '../../styles/authorStyles.ts';
import { drawIcon } from '../../text/icons.ts';
import { type Labeller, MINOR_SIZE } from '../../text/labels.ts';
import { STRONG } from '../../text/runs.ts';
import { writeLabel } from '../../text/svgText.ts';
import { type C4Element, parseC4Diagram } from './parse.ts';

const SHAPES: Record<C4Element['form'], ShapeName> = {
  box: 'box',
  person: 'rounded',
  database: 'cylinder',
  queue: 'stadium',
};
const WIDEST_TEXT = 168;
const PADDING = 12;
const ICON_SIZE = 20;

export const drawC4Diagram: DrawDiagram = (source, label) => {
  const { title, elements, clusters, edges } = parseC4Diagram(source);
  const nodes = elements.map((element) => ({ ...element, figure: elementFigure(element, label) }));
  return { title, ...drawGraph({ direction: 'TB', nodes, clusters, edges }, label) };
};

function elementFigure(
  { sort, form, isExternal, name, technology, description, style }: C4Element,
  label: Labeller,
): Figure {
  const texts = [
    { text: label(name, { style: STRONG, maxWidth: WIDEST_TEXT }), isMinor: false },
    {
      text: label(`[${[sort, technology].filter(Boolean).join(': ')}]`, { size: 11, maxWidth: WIDEST_TEXT }),
      isMinor: true,
    },
    ...(description
      ? [{ text: label(description, { size: MINOR_SIZE, maxWidth: WIDEST_TEXT }), isMinor: true }]
      : []),
  ];
  const iconHeight = form === 'person' ? ICON_SIZE + 4 : 0;
  const textHeight = iconHeight + sumOf(texts.map(({ text }) => text.height + 2));
  const shapeRoom = { box: [0, 0], person: [0, 0], database: [0, 14], queue: [textHeight / 2, 0] }[form];
  const w = Math.max(110, ...texts.map(({ text }) => text.width)) + 2 * PADDING + (shapeRoom[0] ?? 0);
  const h = textHeight + 2 * PADDING - 4 + (shapeRoom[1] ?? 0);
  const surface = isExternal ? plainSurface : tintedSurface(ink.accent);
  const figure = shapeFigure(SHAPES[form], label(''), { ...surface, ...style }, { w, h });

  const colour = textColourOf(style);
  let y = (form === 'database' ? 5 : 0) - textHeight / 2;
  const icon =
    form === 'person' && drawIcon('person', { x: 0, y: y + ICON_SIZE / 2 }, ICON_SIZE, colour ?? ink.muted);
  y += iconHeight;
  const written = texts.map(({ text, isMinor }) => {
    const centre = { x: 0, y: y + text.height / 2 };
    y += text.height + 2;
    return writeLabel(text, centre, { fill: colour ?? (isMinor ? ink.muted : undefined) });
  });
  return { ...figure, content: [figure.content, icon, written] };
}
