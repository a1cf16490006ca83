import {
  type Box,
  boxAround,
  cornersOf,
  crossingOf,
  grown,
  holdsPoint,
  overlaps,
  type Point,
  pairsOf,
} from '../geometry.ts';
import { flattenPath, type PathCommand } from './pathData.ts';

const areaOf = (box: Box) => (box.right - box.left) * (box.bottom - box.top);
const contains = (outer: Box, inner: Box) =>
  inner.left >= outer.left &&
  inner.top >= outer.top &&
  inner.right <= outer.right &&
  inner.bottom <= outer.bottom;

const passesThrough = (line: readonly Point[], box: Box) =>
  line.some((point) => holdsPoint(box, point)) ||
  pairsOf(line).some(([from, to]) => crossingOf(from, to, cornersOf(box)));

/** The innermost cluster that holds the edge; the empty text when the edge crosses a frame. */
export function findEdgeCluster(
  route: readonly Point[],
  extraPoints: readonly Point[],
  clusters: readonly Box[],
  commands: readonly PathCommand[] = [],
): Box | '' | undefined {
  const lines = commands.length > 0 ? flattenPath(commands) : [route];
  const bounds = boxAround([...lines.flat(), ...extraPoints]);
  let innermost: Box | undefined;
  for (const cluster of clusters) {
    const inner = grown(cluster, -0.5);
    if (!overlaps(bounds, inner)) continue;
    if (
      !lines.some((line) => passesThrough(line, inner)) &&
      !extraPoints.some((point) => holdsPoint(inner, point))
    )
      continue;
    if (!contains(cluster, bounds)) return '';
    if (!innermost || areaOf(cluster) < areaOf(innermost)) innermost = cluster;
  }
  return innermost;
}
