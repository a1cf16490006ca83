import type { DrawDiagram } from '../../drawing.ts';
import { type Box, boxAround, boxAt, boxOf, frameOf, grown, overlaps, type Point } from '../../geometry.ts';
import { ink, seriesColour, tint } from '../../palette.ts';
import { shapeAttributes } from '../../styles/authorStyles.ts';
import { type Content, circle, coordinates, element, rect } from '../../svgWriter.ts';
import { MINOR_SIZE } from '../../text/labels.ts';
import { STRONG, type TextBlock } from '../../text/runs.ts';
import { writeLabel } from '../../text/svgText.ts';
import { parseQuadrantChart } from './parse.ts';

const SIDE = 400;
const HALF = SIDE / 2;
const PADDING = 10;
/** Anticlockwise from the top right. */
const CORNERS: readonly [left: number, top: number][] = [
  [HALF, 0],
  [0, 0],
  [0, HALF],
  [HALF, HALF],
];

export const drawQuadrantChart: DrawDiagram = (source, label) => {
  const { title, x, y, quadrants, points } = parseQuadrantChart(source);
  const taken: Box[] = [];
  const fields = CORNERS.map(([left, top], index) => {
    const box = boxAt(left, top, HALF, HALF);
    const name = label(quadrants[index] ?? '', { style: STRONG, maxWidth: HALF - 2 * PADDING });
    const centre = frameOf(box);
    // With points in the way, a name moves up.
    if (points.length > 0) centre.y = top + PADDING + name.height / 2;
    if (name.width > 0) taken.push(boxOf({ ...centre, w: name.width, h: name.height }));
    return [
      rect(grown(box, -1.5), { rx: 8, fill: tint(seriesColour(index), 9) }),
      writeLabel(name, centre, { fill: ink.muted }),
    ];
  });

  const centreOf = (point: Point) => ({ x: point.x * SIDE, y: (1 - point.y) * SIDE });
  taken.push(
    ...points.map((point) => boxOf({ ...centreOf(point), w: 2 * point.radius, h: 2 * point.radius })),
  );
  const dots = points.map((point) =>
    circle(centreOf(point), point.radius, {
      fill: ink.accent,
      stroke: ink.ground,
      ...shapeAttributes(point.style),
    }),
  );
  const names = points.map((point) => {
    const text = label(point.name, { size: MINOR_SIZE, maxWidth: 130 });
    const place = placeBeside(centreOf(point), point.radius, text, taken);
    taken.push(place);
    return { place, content: writeLabel(text, frameOf(place)) };
  });

  const axisName = (name: string, index: number) => ({
    text: label(name, { size: MINOR_SIZE, maxWidth: HALF - PADDING }),
    middle: HALF * (index + 0.5),
  });
  const below = x.map((name, index) => {
    const { text, middle } = axisName(name, index);
    const frame = { x: middle, y: SIDE + 8 + text.height / 2, w: text.width, h: text.height };
    return { place: boxOf(frame), content: writeLabel(text, frame, { fill: ink.muted }) };
  });
  const beside = y.map((name, index) => {
    const { text, middle } = axisName(name, index);
    const frame = { x: -8 - text.height / 2, y: SIDE - middle, w: text.height, h: text.width };
    const turned: Content = element(
      'g',
      { transform: coordinates`rotate(-90 ${frame})` },
      writeLabel(text, frame, { fill: ink.muted }),
    );
    return { place: boxOf(frame), content: turned };
  });

  const written = [...names, ...below, ...beside];
  return {
    title,
    content: [fields, dots, written.map(({ content }) => content)],
    bounds: boxAround([boxAt(0, 0, SIDE, SIDE), ...written.map(({ place }) => place)]),
  };
};

/** Below the point if that is free, or else on the first side that is. */
function placeBeside(
  { x, y }: Point,
  radius: number,
  { width, height }: TextBlock,
  taken: readonly Box[],
): Box {
  const [aside, away] = [radius + 4 + width / 2, radius + 1 + height / 2];
  const places = [
    { x, y: y + away },
    { x: x + aside, y },
    { x: x - aside, y },
    { x, y: y - away },
  ].map((centre) => boxOf({ ...centre, w: width, h: height }));
  const isFree = (box: Box) =>
    box.left >= 0 &&
    box.right <= SIDE &&
    box.top >= 0 &&
    box.bottom <= SIDE &&
    !taken.some((other) => overlaps(other, box));
  return places.find(isFree) ?? places[0] ?? boxAt(x, y, 0, 0);
}
