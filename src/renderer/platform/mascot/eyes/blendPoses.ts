import { mix, mix2, type Vec2 } from '../geometry/vectors.ts';
import type { EyePose } from '../model.ts';
import { samplePath } from './pose.ts';

/** An eye on its way from one stroke, or one oval, to another. */
export function blendPoses(a: EyePose, b: EyePose, t: number): EyePose {
  const path = a.path && b.path && a.path.length === b.path.length ? blendValues(a.path, b.path, t) : null;
  return {
    off: mix2(a.off, b.off, t),
    tilt: mix(a.tilt, b.tilt, t),
    wid: mix(a.wid, b.wid, t),
    lidY: mix(a.lidY, b.lidY, t),
    oval: mix2(a.oval, b.oval, t),
    ovalMix: 0,
    fillRing: null,
    path,
    pts: path ? samplePath(path).map(({ at }) => at) : blendPoints(a.pts, b.pts, t),
  };
}

const blendValues = (a: readonly number[], b: readonly number[], t: number) =>
  a.map((value, index) => mix(value, b[index] ?? value, t));

function blendPoints(a: readonly Vec2[], b: readonly Vec2[], t: number): Vec2[] {
  const count = Math.max(a.length, b.length, 2);
  const [from, to] = [resample(a, count), resample(b, count)];
  return from.map((point, index) => mix2(point, to[index] ?? point, t));
}

/** The same line with another number of points, evenly spread over the old ones. */
function resample(points: readonly Vec2[], count: number): Vec2[] {
  return Array.from({ length: count }, (_, k): Vec2 => {
    const place = (k / (count - 1)) * Math.max(0, points.length - 1);
    const before = points[Math.floor(place)] ?? [0, 0];
    return mix2(before, points[Math.ceil(place)] ?? before, place % 1);
  });
}
