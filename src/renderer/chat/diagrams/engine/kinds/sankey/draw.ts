import { textEntriesOf } from '../../../../../../foundation/validate/records.ts';
import { CHART_WIDTH, type DrawDiagram } from '../../drawing.ts';
import { boxAround, boxAt } from '../../geometry.ts';
import { getOrAdd } from '../../getOrAdd.ts';
import { seriesColour } from '../../palette.ts';
import { settingsOf } from '../../source/settings.ts';
import { syntaxErrorAt } from '../../source/syntaxError.ts';
import { coordinates, formatNumber, path, rect } from '../../svgWriter.ts';
import { MINOR_SIZE } from '../../text/labels.ts';
import { writeSvgText } from '../../text/svgText.ts';
import { assignColumns, flowOf, type SankeyLink, type SankeyNode, stackNodes, valueOf } from './layout.ts';
import { parseSankey } from './parse.ts';

const NODE_WIDTH = 8;
const LEAST_COLUMN_WIDTH = 130;

export const drawSankey: DrawDiagram = (source, label) => {
  const byName = new Map<string, SankeyNode>();
  parseSankey<SankeyNode>(source.text, {
    findOrCreateNode: (name) =>
      getOrAdd(byName, name, () => ({
        name,
        index: byName.size,
        incoming: [],
        outgoing: [],
        column: 0,
        top: 0,
      })),
    addLink(from, to, value) {
      if (value <= 0) return;
      const link = { source: from, target: to, value };
      from.outgoing.push(link);
      to.incoming.push(link);
    },
  });
  const settings = settingsOf(source, 'sankey');
  const { prefix = '', suffix = '', linkColor } = textEntriesOf(settings);
  const valueText = (value: number) =>
    settings.showValues === false ? '' : `  <b>${prefix}${formatNumber(value)}${suffix}</b>`;
  const nodes = [...byName.values()].filter((node) => valueOf(node) > 0);
  if (nodes.length === 0) throw syntaxErrorAt(source, 0, 'Expecting a value above zero');
  if (!assignColumns(nodes)) throw syntaxErrorAt(source, 0, 'The links run in a circle');

  const { scale, height } = stackNodes(nodes);
  const lastColumn = Math.max(...nodes.map(({ column }) => column));
  const columnWidth = Math.max(LEAST_COLUMN_WIDTH, (CHART_WIDTH - 120) / lastColumn);

  function drawLink(link: SankeyLink) {
    const topAt = (node: SankeyNode, links: SankeyLink[]) =>
      node.top + flowOf(links.slice(0, links.indexOf(link))) * scale;
    const [x1, y1] = [
      link.source.column * columnWidth + NODE_WIDTH,
      topAt(link.source, link.source.outgoing),
    ];
    const [x2, y2] = [link.target.column * columnWidth, topAt(link.target, link.target.incoming)];
    const [bend, size] = [(x1 + x2) / 2, Math.max(1, link.value * scale)];
    return path(
      coordinates`M${x1} ${y1}C${bend} ${y1} ${bend} ${y2} ${x2} ${y2}V${y2 + size}C${bend} ${y2 + size} ${bend} ${y1 + size} ${x1} ${y1 + size}Z`,
      { fill: seriesColour((linkColor === 'source' ? link.source : link.target).index), opacity: 0.24 },
    );
  }

  const drawn = nodes.map((node) => {
    const bar = boxAt(node.column * columnWidth, node.top, NODE_WIDTH, Math.max(1, valueOf(node) * scale));
    const text = label(node.name + valueText(valueOf(node)), {
      size: MINOR_SIZE,
      maxWidth: Math.min(200, columnWidth - 20),
    });
    const place = boxAt(bar.right + 6, (bar.top + bar.bottom - text.height) / 2, text.width, text.height);
    return {
      place,
      content: [
        rect(bar, { rx: 2, fill: seriesColour(node.index) }),
        writeSvgText(text, place.left, place.top),
      ],
    };
  });
  return {
    content: [nodes.flatMap(({ outgoing }) => outgoing).map(drawLink), drawn.map(({ content }) => content)],
    bounds: boxAround([boxAt(0, 0, 0, height), ...drawn.map(({ place }) => place)]),
  };
};
