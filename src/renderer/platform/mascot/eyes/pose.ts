import { mix, type Vec2 } from '../geometry/vectors.ts';
import type { EyePose } from '../model.ts';

/** Two joined cubic curves: a point, then twice two handles and a point. */
export const pathValueCount = 14;
const samplesPerCurve = 10;

export interface PathSample {
  at: Vec2;
  tangent: Vec2;
}

/** Points along an eye's centre line, and where it heads there. */
export function samplePath(path: readonly number[]): PathSample[] {
  const point = (index: number): Vec2 => [path[2 * index] ?? 0, path[2 * index + 1] ?? 0];
  const samples: PathSample[] = [];
  for (const first of [0, 3]) {
    const [a, b, c, d] = [point(first), point(first + 1), point(first + 2), point(first + 3)] as const;
    // The joint belongs to both curves.
    for (let j = first === 0 ? 0 : 1; j <= samplesPerCurve; j++) {
      const t = j / samplesPerCurve;
      const s = 1 - t;
      const along = (axis: 0 | 1): [number, number] => [
        s * s * s * a[axis] + 3 * s * s * t * b[axis] + 3 * s * t * t * c[axis] + t * t * t * d[axis],
        3 * (s * s * (b[axis] - a[axis]) + 2 * s * t * (c[axis] - b[axis]) + t * t * (d[axis] - c[axis])),
      ];
      const [x, dx] = along(0);
      const [y, dy] = along(1);
      samples.push({ at: [x, y], tangent: [dx, dy] });
    }
  }
  return samples;
}

const plain = { off: [0, 0], tilt: 0, lidY: 1, ovalMix: 0, fillRing: null } as const;

type Place = Partial<Pick<EyePose, 'off' | 'tilt'>>;

/** An eye drawn as a bent stroke. */
export const strokeEye = (wid: number, path: readonly number[], place: Place = {}): EyePose => ({
  ...plain,
  wid,
  path,
  pts: samplePath(path).map(({ at }) => at),
  oval: [0, 0],
  ...place,
});

/** An upright capsule. Both halves of its length and width include the round ends. */
export function capsuleEye(halfLength: number, halfWidth: number, place: Place = {}): EyePose {
  const straight = Math.max(0, halfLength - halfWidth);
  return strokeEye(halfWidth, linePath([0, -straight], [0, straight]), place);
}

export const ovalEye = (oval: Vec2, place: Place = {}): EyePose => ({
  ...plain,
  wid: 0,
  path: null,
  pts: [],
  oval,
  ...place,
});

/** A straight line in the form that blends with every other stroke. */
export const linePath = ([ax, ay]: Vec2, [bx, by]: Vec2): number[] =>
  Array.from({ length: pathValueCount / 2 }, (_, k) => [mix(ax, bx, k / 6), mix(ay, by, k / 6)]).flat();

const leastRadius = 0.00001;

export const isOval = ({ oval: [rx, ry] }: Pick<EyePose, 'oval'>) => rx > leastRadius && ry > leastRadius;

/** How open an eye's lid is; a `lidY` of 0 counts as open. */
export const opennessOf = ({ lidY }: Pick<EyePose, 'lidY'>) => lidY || 1;
