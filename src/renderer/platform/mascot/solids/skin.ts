import type { Vec2, Vec3 } from '../geometry/vectors.ts';
import type { Ring } from './rings.ts';

/** The surface of a body that may have hollows, as rings of points joined one to the next. */
export interface Skin {
  /** Coordinates of every point, one after the other. */
  points: Float64Array;
  /** Pairs of points that are joined. */
  edges: Uint16Array;
  /** Where every point lies as last seen, and its direction and distance from the middle. */
  seen: { x: Float64Array; y: Float64Array; angle: Float64Array; distance: Float64Array };
}

export function createSkin(rings: readonly Ring[]): Skin {
  const edges: number[] = [];
  let first = 0;
  for (const [index, ring] of rings.entries()) {
    const next = rings[index + 1];
    const count = ring.length;
    for (let k = 0; k < count && count > 1; k++) edges.push(first + k, first + ((k + 1) % count));
    for (let k = 0; next && k < Math.max(count, next.length); k++) {
      edges.push(first + (k % count), first + count + (k % next.length));
    }
    first += count;
  }
  const list = () => new Float64Array(first);
  return {
    points: Float64Array.from(rings.flat(2)),
    edges: Uint16Array.from(edges),
    seen: { x: list(), y: list(), angle: list(), distance: list() },
  };
}

const fullTurn = 2 * Math.PI;

/**
 * The outline of a skin, seen from its middle: the farthest that any edge lies in each direction. `across` and `up`
 * are the body's directions that point right and up on the screen. Runs for every new pose, so it makes no garbage.
 */
export function skinReaches(
  { points, edges, seen }: Skin,
  across: Vec3,
  up: Vec3,
  directions: readonly Vec2[],
): Float64Array {
  const { x, y, angle, distance } = seen;
  for (let k = 0; k < x.length; k++) {
    const [px, py, pz] = [points[3 * k] ?? 0, points[3 * k + 1] ?? 0, points[3 * k + 2] ?? 0];
    const [sx, sy] = [across[0] * px + across[1] * py + across[2] * pz, up[0] * px + up[1] * py + up[2] * pz];
    x[k] = sx;
    y[k] = sy;
    angle[k] = Math.atan2(sy, sx);
    distance[k] = Math.sqrt(sx * sx + sy * sy);
  }

  const count = directions.length;
  const reaches = new Float64Array(count);
  for (let edge = 0; edge < edges.length; edge += 2) {
    const [a, b] = [edges[edge] ?? 0, edges[edge + 1] ?? 0];
    let [start, turn] = [angle[a] ?? 0, (angle[b] ?? 0) - (angle[a] ?? 0)];
    if (turn > Math.PI) turn -= fullTurn;
    else if (turn < -Math.PI) turn += fullTurn;
    if (turn < 0) [start, turn] = [start + turn, -turn];
    const last = Math.floor(((start + turn) / fullTurn) * count);
    let place = Math.ceil((start / fullTurn) * count);
    if (place > last) continue;
    const most = Math.max(distance[a] ?? 0, distance[b] ?? 0);
    const [ax, ay] = [x[a] ?? 0, y[a] ?? 0];
    const [dx, dy] = [(x[b] ?? 0) - ax, (y[b] ?? 0) - ay];
    const cross = ax * dy - ay * dx;
    for (; place <= last; place++) {
      const index = place < 0 ? place + count : place % count;
      const direction = directions[index];
      if (!direction || most <= (reaches[index] ?? 0)) continue;
      // An edge that points at the middle meets its direction anywhere; it reaches no farther than its ends.
      const met = Math.min(most, cross / (direction[0] * dy - direction[1] * dx));
      if (met > (reaches[index] ?? 0)) reaches[index] = met;
    }
  }
  return reaches;
}
