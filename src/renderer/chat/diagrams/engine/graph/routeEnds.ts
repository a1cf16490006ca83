import { type Figure, outlineAt } from '../drawing/figure.ts';
import type { MarkerKind } from '../drawing/markers.ts';
import { crossingOf, type Frame, type Point, pairsOf, step } from '../geometry.ts';

/** At a slant, half of such a marker would lie beneath its node. */
const WIDE_MARKERS: readonly MarkerKind[] = ['one', 'zero_or_one', 'one_or_more', 'zero_or_more'];
const UPRIGHT_LENGTH = 28;

/** The route from where it first leaves the node. */
export function leaving(
  route: readonly Point[],
  node: Frame & Pick<Figure, 'outline'>,
  marker: MarkerKind = 'none',
): readonly Point[] {
  const outline = outlineAt(node, node);
  for (const [index, [from, to]] of pairsOf(route).entries()) {
    const exit = crossingOf(from, to, outline);
    if (!exit) continue;
    const upright = WIDE_MARKERS.includes(marker) ? [step(exit, outwardAt(exit, node), UPRIGHT_LENGTH)] : [];
    return [exit, ...upright, ...route.slice(index + 1)];
  }
  return route;
}

function outwardAt(point: Point, { x, y, w, h }: Frame): Point {
  const [dx, dy] = [(point.x - x) / w, (point.y - y) / h];
  return Math.abs(dx) > Math.abs(dy) ? { x: Math.sign(dx), y: 0 } : { x: 0, y: Math.sign(dy) };
}
