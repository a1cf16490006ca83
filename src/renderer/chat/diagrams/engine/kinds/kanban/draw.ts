import { clamp } from '../../../../../../foundation/clamp.ts';
import { CHART_WIDTH, type DrawDiagram } from '../../drawing.ts';
import { boxAt } from '../../geometry.ts';
import { hue, ink, seriesColour, tint } from '../../palette.ts';
import { coordinates, path, rect } from '../../svgWriter.ts';
import { MINOR_SIZE } from '../../text/labels.ts';
import { STRONG } from '../../text/runs.ts';
import { writeSvgText } from '../../text/svgText.ts';
import { parseKanban } from './parse.ts';

const GAP = 8;
const INSET = 8;
const PADDING = 10;
const PRIORITY_COLOURS = new Map([
  ['very high', hue('red')],
  ['high', hue('orange')],
  ['low', hue('blue')],
  ['very low', hue('cyan')],
]);

export const drawKanban: DrawDiagram = (source, label) => {
  const columns = parseKanban(source);
  const columnWidth = clamp((CHART_WIDTH + GAP) / columns.length - GAP, 120, 220);
  const cardWidth = columnWidth - 2 * INSET;
  const drawn = columns.map(({ name, cards }, index) => {
    const left = index * (columnWidth + GAP);
    const heading = label(name, { size: MINOR_SIZE, style: STRONG, maxWidth: cardWidth });
    let top = PADDING + heading.height + GAP;
    const content = cards.map(({ text: written, ticket, assigned, priority }) => {
      const fit = { maxWidth: cardWidth - 2 * PADDING };
      const text = label(written, { ...fit, size: MINOR_SIZE });
      const facts = label([ticket, priority, assigned].filter(Boolean).join(' · '), { ...fit, size: 11 });
      const height = text.height + (facts.width && facts.height + 3) + 2 * PADDING - 4;
      const box = boxAt(left + INSET, top, cardWidth, height);
      const colour = PRIORITY_COLOURS.get(priority?.toLowerCase() ?? '');
      top += height + GAP;
      return [
        rect(box, { rx: 6, fill: ink.ground, stroke: ink.border }),
        colour !== undefined &&
          path(coordinates`M${box.left + 4} ${box.top + 7}V${box.bottom - 7}`, {
            stroke: colour,
            'stroke-width': 3,
            'stroke-linecap': 'round',
          }),
        writeSvgText(text, box.left + PADDING, box.top + PADDING - 2),
        writeSvgText(facts, box.left + PADDING, box.top + PADDING + 1 + text.height, { fill: ink.muted }),
      ];
    });
    return { left, index, bottom: top, content: [writeSvgText(heading, left + INSET + 2, PADDING), content] };
  });
  const height = Math.max(80, ...drawn.map(({ bottom }) => bottom));
  return {
    content: drawn.map(({ left, index, content }) => [
      rect(boxAt(left, 0, columnWidth, height), { rx: 10, fill: tint(seriesColour(index), 12) }),
      content,
    ]),
    bounds: boxAt(0, 0, columns.length * (columnWidth + GAP) - GAP, height),
  };
};
