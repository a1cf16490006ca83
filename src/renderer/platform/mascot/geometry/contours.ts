import { simplifyLoop, type Tolerance } from './simplifyLoop.ts';
import type { Vec2 } from './vectors.ts';

/** Negative inside the shape. */
export type Field = (x: number, y: number) => number;

/** `nx` by `ny` cells from (`x0`, `y0`). */
export interface Grid {
  x0: number;
  y0: number;
  step: number;
  nx: number;
  ny: number;
}

const maxDepth = 7;
const maxPoints = 600;

/** The outlines of a field: traced on the grid, thinned where they are straight, refined where they bend. */
export function contoursOf(field: Field, grid: Grid, tolerance: Tolerance): Vec2[][] {
  return traceContours(field, grid).map((traced) => {
    const coarse = simplifyLoop(traced, tolerance);
    const fine: Vec2[] = [];
    coarse.forEach((point, index) => {
      fine.push(point);
      refineEdge(field, tolerance, point, coarse[index + 1] ?? coarse[0] ?? point, 0, fine);
    });
    return fine;
  });
}

/** Marching squares. Loops run counter-clockwise around the shape when y points up. */
function traceContours(field: Field, { x0, y0, step, nx, ny }: Grid): Vec2[][] {
  const columns = nx + 1;
  const samples = new Float64Array(columns * (ny + 1));
  for (let k = 0; k < samples.length; k++) {
    samples[k] = field(x0 + (k % columns) * step, y0 + Math.floor(k / columns) * step);
  }
  const sample = (point: number) => samples[point] ?? 0;
  const inside = (point: number) => (sample(point) < 0 ? 1 : 0);

  // Point k owns edge 2k to its right neighbour and edge 2k + 1 to the next row.
  const next = new Int32Array(2 * samples.length).fill(-1);
  for (let row = 0; row < ny; row++) {
    for (let column = 0; column < nx; column++) {
      const k = row * columns + column;
      const count = inside(k) + inside(k + 1) + inside(k + 1 + columns) + inside(k + columns);
      if (count === 0 || count === 4) continue;
      const corners = [inside(k), inside(k + 1), inside(k + 1 + columns), inside(k + columns)] as const;
      const edges = [2 * k, 2 * (k + 1) + 1, 2 * (k + columns), 2 * k + 1] as const;
      const crossings = edges
        .map((edge, side) => ({ edge, leaves: corners[side] === 1, enters: corners[(side + 1) % 4] === 1 }))
        .filter(({ leaves, enters }) => leaves !== enters);
      // In a saddle the centre decides which corners belong together.
      const stepOn =
        crossings.length === 2 || field(x0 + (column + 0.5) * step, y0 + (row + 0.5) * step) < 0 ? 1 : -1;
      crossings.forEach(({ edge, leaves }, place) => {
        if (leaves) next[edge] = crossings.at((place + stepOn) % crossings.length)?.edge ?? -1;
      });
    }
  }

  const crossingPoint = (edge: number): Vec2 => {
    const point = edge >> 1;
    const [x, y] = [x0 + (point % columns) * step, y0 + Math.floor(point / columns) * step];
    const from = sample(point);
    const to = sample(edge % 2 === 0 ? point + 1 : point + columns);
    const share = (from / (from - to)) * step;
    return edge % 2 === 0 ? [x + share, y] : [x, y + share];
  };

  const loops: Vec2[][] = [];
  const isVisited = new Uint8Array(next.length);
  for (let first = 0; first < next.length; first++) {
    if (isVisited[first] || (next[first] ?? -1) < 0) continue;
    const loop: Vec2[] = [];
    let edge = first;
    while (edge >= 0 && !isVisited[edge]) {
      isVisited[edge] = 1;
      loop.push(crossingPoint(edge));
      edge = next[edge] ?? -1;
    }
    if (edge === first) loops.push(loop);
  }
  return loops;
}

/** Adds to `out` the points that the edge from `a` to `b` needs to follow the field. */
function refineEdge(field: Field, tolerance: Tolerance, a: Vec2, b: Vec2, depth: number, out: Vec2[]): void {
  const [dx, dy] = [b[0] - a[0], b[1] - a[1]];
  const length = Math.hypot(dx, dy);
  if (length === 0 || depth >= maxDepth || out.length >= maxPoints) return;
  const [x, y] = [(a[0] + b[0]) / 2, (a[1] + b[1]) / 2];
  const value = field(x, y);
  if (!Number.isFinite(value)) return;
  // The shape lies left of the edge: a point outside moves there, one inside moves away from it.
  const side = value > 0 ? 1 / length : -1 / length;
  const [nx, ny] = [-dy * side, dx * side];
  const distance = distanceToEdge((t) => field(x + nx * t, y + ny * t), value, length);
  if (distance === undefined || (distance <= tolerance.deviation / 2 && length <= tolerance.edge)) return;
  const between: Vec2 = [x + nx * distance, y + ny * distance];
  refineEdge(field, tolerance, a, between, depth + 1, out);
  out.push(between);
  refineEdge(field, tolerance, between, b, depth + 1, out);
}

/** Where along a line the field changes sign, looked for no farther than `reach`. */
function distanceToEdge(along: (t: number) => number, start: number, reach: number): number | undefined {
  if (start === 0) return 0;
  const isCrossed = (value: number) => value > 0 !== start > 0;
  let low = 0;
  let high = Math.min(Math.abs(start) * 1.5, reach);
  while (!isCrossed(along(high))) {
    if (high >= reach) return undefined;
    low = high;
    high = Math.min(high * 2, reach);
  }
  for (let round = 0; round < 24; round++) {
    const middle = (low + high) / 2;
    if (isCrossed(along(middle))) high = middle;
    else low = middle;
  }
  return (low + high) / 2;
}
