import type { DrawDiagram, Drawing } from '../../drawing.ts';
import { measureEdgeLabel } from '../../drawing/edgeLabel.ts';
import { boxAround, boxOf } from '../../geometry.ts';
import { ink, tintedSurface } from '../../palette.ts';
import { circle, rect } from '../../svgWriter.ts';
import { drawIcon, nearestIcon } from '../../text/icons.ts';
import { type Labeller, MINOR_SIZE } from '../../text/labels.ts';
import { STRONG } from '../../text/runs.ts';
import { writeLabel, writeSvgText } from '../../text/svgText.ts';
import { drawArchitectureEdge } from './drawEdge.ts';
import { parseArchitecture } from './parse.ts';
import { HEADER_ICON_SIZE, type PlacedPart, placeParts, TEXT_GAP, TILE } from './place.ts';

const ICON_SIZE = 28;
const LEAST_GAP = 44;

export const drawArchitecture: DrawDiagram = (source, label) => {
  const { title, parts, edges } = parseArchitecture(source);
  const written = Array.from(parts, ([id, part]) => {
    const isGroup = part.sort === 'group';
    const fit = { size: MINOR_SIZE, style: isGroup ? STRONG : 0, maxWidth: isGroup ? 240 : 110 };
    return [id, { ...part, text: label(part.title, fit) }] as const;
  });
  const edgeTexts = edges.map(({ text }) => measureEdgeLabel(label, text));
  const widestText = Math.max(0, ...edgeTexts.map((text) => text?.width ?? 0));
  const gap = { x: LEAST_GAP + widestText, y: LEAST_GAP };
  const placed = placeParts(new Map(written), edges, gap);
  // A group comes before its members, which lie on it.
  const drawnParts = [...placed.values()].map((part) => drawPart(part, label));
  const drawnEdges = edges.map((edge, index) => drawArchitectureEdge(edge, edgeTexts[index], placed));
  return {
    title,
    content: [
      drawnParts.map(({ content }) => content),
      drawnEdges.map(({ content }) => content),
      drawnEdges.map((edge) => edge.label),
    ],
    bounds: boxAround([...drawnParts, ...drawnEdges].map(({ bounds }) => bounds)),
  };
};

function drawPart({ sort, icon, text, frame }: PlacedPart, label: Labeller): Drawing {
  const bounds = boxOf(frame);
  if (sort === 'junction') return { content: circle(frame, 3, { fill: ink.line }), bounds };
  if (sort === 'group') {
    const left = bounds.left + 10;
    const middle = bounds.top + 8 + text.height / 2;
    const iconCentre = { x: left + HEADER_ICON_SIZE / 2, y: middle };
    return {
      content: [
        rect(bounds, { rx: 10, fill: ink.cluster, stroke: ink.border }),
        drawIcon(nearestIcon(icon, 'cloud'), iconCentre, HEADER_ICON_SIZE, ink.muted),
        writeSvgText(text, left + HEADER_ICON_SIZE + 6, middle - text.height / 2, { fill: ink.muted }),
      ],
      bounds,
    };
  }
  const tile = boxOf({ ...frame, w: TILE, h: TILE });
  const iconText = /^"(.*)"$/.exec(icon)?.[1];
  return {
    content: [
      rect(tile, { rx: 12, ...tintedSurface(ink.accent) }),
      iconText === undefined
        ? drawIcon(nearestIcon(icon, 'cube'), frame, ICON_SIZE, ink.text)
        : writeLabel(label(iconText, { size: 11, maxWidth: TILE - 6 }), frame),
      writeLabel(text, { x: frame.x, y: tile.bottom + TEXT_GAP + text.height / 2 }),
    ],
    bounds: { ...bounds, top: tile.top },
  };
}
