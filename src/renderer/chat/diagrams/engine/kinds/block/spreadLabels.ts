import { sumOf } from '../../../../../../foundation/sumOf.ts';
import { type Box, boxOf, overlaps, type Point } from '../../geometry.ts';

export interface LabelledSegment {
  from: Point;
  to: Point;
  label: { width: number; height: number };
  /** The label's centre. */
  lx: number;
  ly: number;
}

const LABEL_SPACING = 4;
const END_MARGINS = 16;

const plateOf = ({ label, lx, ly }: LabelledSegment) =>
  boxOf({ x: lx, y: ly, w: label.width + 8, h: label.height });

/** Moves the labels of parallel edges apart. Returns how much longer the edges must be for that, or 0. */
export function spreadEdgeLabels(edges: readonly LabelledSegment[], obstacles: readonly Box[]): number {
  const runsAlong = (axis: 'x' | 'y', { from, to }: LabelledSegment) =>
    Math.abs(axis === 'y' ? from.x - to.x : from.y - to.y) < 0.01;
  const axis = edges[0] && runsAlong('y', edges[0]) ? 'y' : 'x';
  if (!edges.every((edge) => runsAlong(axis, edge))) return 0;
  if (
    !edges.some((edge, index) =>
      edges.slice(0, index).some((other) => overlaps(plateOf(edge), plateOf(other))),
    )
  )
    return 0;

  const start = Math.max(...edges.map(({ from, to }) => Math.min(from[axis], to[axis])));
  const end = Math.min(...edges.map(({ from, to }) => Math.max(from[axis], to[axis])));
  const lengthOf = ({ label }: LabelledSegment) => (axis === 'y' ? label.height : label.width + 8);
  const needed = sumOf(edges.map(lengthOf)) + LABEL_SPACING * (edges.length - 1);
  const missing = needed - (end - start - END_MARGINS);
  if (missing > 0) return missing;

  let next = (start + end - needed) / 2;
  const moves = edges.map((edge) => {
    const centre = next + lengthOf(edge) / 2;
    next += lengthOf(edge) + LABEL_SPACING;
    return { edge, place: axis === 'y' ? { ly: centre } : { lx: centre } };
  });
  const collides = moves.some(({ edge, place }) =>
    obstacles.some((obstacle) => overlaps(obstacle, plateOf({ ...edge, ...place }))),
  );
  if (!collides) for (const { edge, place } of moves) Object.assign(edge, place);
  return 0;
}
