import type { Drawing } from '../../drawing.ts';
import { drawConnector } from '../../drawing/connector.ts';
import { drawEdgeLabel, plateOf } from '../../drawing/edgeLabel.ts';
import { markerLengths } from '../../drawing/markers.ts';
import { between, boxAround, boxOf, holdsPoint, type Point, pairsOf, step } from '../../geometry.ts';
import { ink } from '../../palette.ts';
import type { Content } from '../../svgWriter.ts';
import type { TextBlock } from '../../text/runs.ts';
import { OUTWARDS } from './layout.ts';
import type { ArchitectureEdge, EdgeEnd } from './parse.ts';
import { type PlacedPart, TEXT_GAP, TILE } from './place.ts';
import { type Port, roundedPath, routeBetween } from './route.ts';

type Parts = ReadonlyMap<string, PlacedPart>;

function portOf({ id, side, isAtGroup }: EdgeEnd, parts: Parts): Port {
  const outwards = OUTWARDS[side];
  const part = parts.get(id);
  const { x, y } = part?.frame ?? { x: 0, y: 0 };
  const group = isAtGroup && part?.parent !== undefined ? parts.get(part.parent) : undefined;
  if (group) {
    const { left, right, top, bottom } = boxOf(group.frame);
    const point = { T: { x, y: top }, B: { x, y: bottom }, L: { x: left, y }, R: { x: right, y } }[side];
    return { point, outwards };
  }
  if (!part || part.sort === 'junction') return { point: { x, y }, outwards };
  const below = side === 'B' && part.text.width > 0 ? TEXT_GAP + part.text.height + 2 : 0;
  return { point: step({ x, y }, outwards, TILE / 2 + below), outwards };
}

const lengthOf = ([from, to]: readonly [Point, Point]) => Math.hypot(to.x - from.x, to.y - from.y);

export function drawArchitectureEdge(
  { from, to }: ArchitectureEdge,
  text: TextBlock | undefined,
  parts: Parts,
): Drawing & { label: Content } {
  const [start, end] = [portOf(from, parts), portOf(to, parts)];
  const route = routeBetween(start, end);
  const markerAt = ({ hasArrow }: EdgeEnd) => (hasArrow ? 'arrow_point' : 'none');
  const look = { start: markerAt(from), end: markerAt(to) } as const;
  const tipAt = ({ point, outwards }: Port) => ({ point, direction: { x: -outwards.x, y: -outwards.y } });
  const d = roundedPath(
    route
      .with(0, step(start.point, start.outwards, markerLengths[look.start]))
      .with(-1, step(end.point, end.outwards, markerLengths[look.end])),
  );

  const legs = pairsOf(route).sort((one, other) => lengthOf(other) - lengthOf(one));
  const middle = between(...(legs[0] ?? [start.point, end.point]), 0.5);
  const isInGroup = [...parts.values()].some(
    ({ sort, frame }) => sort === 'group' && holdsPoint(boxOf(frame), middle),
  );
  return {
    content: drawConnector({ d, start: tipAt(start), end: tipAt(end) }, look),
    label: text && drawEdgeLabel(text, middle, isInGroup ? ink.cluster : ink.ground),
    bounds: boxAround([...route, ...(text ? [plateOf(text, middle)] : [])]),
  };
}
