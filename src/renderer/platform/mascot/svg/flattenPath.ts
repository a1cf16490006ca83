import type { Vec2 } from '../geometry/vectors.ts';

const tokenPattern = /[MLCQZ]|-?\d+(?:\.\d*)?(?:e[-+]?\d+)?/gi;

/** The points along each subpath, at most `step` apart. Every coordinate counts as absolute. */
export function flattenLoops(d: string, step = 4): Vec2[][] {
  const loops: Vec2[][] = [];
  let loop: Vec2[] = [];
  let start: Vec2 = [0, 0];
  let current = start;
  let command = '';
  let numbers: number[] = [];

  const cut = (controls: readonly Vec2[]) => {
    const length = controls.reduce(
      (sum, point, index) => sum + distance(controls[index - 1] ?? current, point),
      0,
    );
    const count = Math.max(2, Math.ceil(length / step));
    const hull = [current, ...controls];
    for (let k = 1; k <= count; k++) loop.push(pointOnCurve(hull, k / count));
    current = controls.at(-1) ?? current;
  };

  for (const [token] of d.matchAll(tokenPattern)) {
    if (/[a-z]/i.test(token[0] ?? '')) {
      command = token.toUpperCase();
      numbers = [];
      if (command === 'Z' && distance(current, start) > 0.01) cut([start]);
      if (command === 'Z') current = start;
      continue;
    }
    numbers.push(Number(token));
    if (numbers.length < (numberCounts[command] ?? Infinity)) continue;
    const points = pairs(numbers);
    numbers = [];
    if (command === 'M') {
      [start = current] = points;
      current = start;
      loop = [start];
      loops.push(loop);
      command = 'L';
    } else {
      if (loops.length === 0) loops.push(loop);
      cut(points);
    }
  }
  return loops;
}

/** Numbers after a Z, or before any command, belong to nothing and are passed over. */
const numberCounts: Readonly<Record<string, number>> = { M: 2, L: 2, Q: 4, C: 6 };

const distance = ([ax, ay]: Vec2, [bx, by]: Vec2) => Math.hypot(bx - ax, by - ay);

function pairs(numbers: readonly number[]): Vec2[] {
  const points: Vec2[] = [];
  for (let k = 0; k + 1 < numbers.length; k += 2) points.push([numbers[k] ?? 0, numbers[k + 1] ?? 0]);
  return points;
}

function pointOnCurve(controls: readonly Vec2[], t: number): Vec2 {
  const [first = [0, 0], ...rest] = controls;
  if (rest.length === 0) return first;
  let from = first;
  const shorter = rest.map((to): Vec2 => {
    const point: Vec2 = [from[0] + (to[0] - from[0]) * t, from[1] + (to[1] - from[1]) * t];
    from = to;
    return point;
  });
  return pointOnCurve(shorter, t);
}
