import type { Loop } from './polygons.ts';
import type { Vec2 } from './vectors.ts';

export interface Tolerance {
  /** How far the outline may stray from the true one. */
  deviation: number;
  /** How long an edge may be. */
  edge: number;
}

/** Keeps the points that the outline needs within its tolerance. */
export function simplifyLoop(loop: Loop, { deviation, edge }: Tolerance): Vec2[] {
  const first = loop[0];
  if (!first || loop.length < 4) return [...loop];
  let farthest = 0;
  let most = -1;
  loop.forEach(([x, y], index) => {
    const distance = Math.hypot(x - first[0], y - first[1]);
    if (distance > most) [farthest, most] = [index, distance];
  });

  const kept: Vec2[] = [];
  const at = (index: number) => loop[index % loop.length] ?? first;
  const keepBetween = (from: number, to: number) => {
    if (to - from < 2) return;
    const [a, b] = [at(from), at(to)];
    const [dx, dy] = [b[0] - a[0], b[1] - a[1]];
    const length = Math.hypot(dx, dy);
    let middle = (from + to) >> 1;
    let strayed = deviation / 2;
    let mustJoin = length > edge;
    for (let index = from + 1; index < to; index++) {
      const point = at(index);
      const [px, py] = [point[0] - a[0], point[1] - a[1]];
      const away = length > 0 ? Math.abs(dx * py - dy * px) / length : Math.hypot(px, py);
      if (away > strayed) [middle, strayed, mustJoin] = [index, away, true];
    }
    if (!mustJoin) return;
    keepBetween(from, middle);
    kept.push(at(middle));
    keepBetween(middle, to);
  };
  kept.push(first);
  keepBetween(0, farthest);
  kept.push(at(farthest));
  keepBetween(farthest, loop.length);
  return kept;
}
