import { clamp } from '../../../../foundation/clamp.ts';
import { mix, type Vec2 } from '../geometry/vectors.ts';
import type { EyePose } from '../model.ts';
import { capsuleEye, isOval } from './pose.ts';

/** An eye reduced to a capsule: what a stroke and an oval have in common. */
interface Capsule {
  cx: number;
  cy: number;
  /** From the y axis, clockwise as seen. */
  ang: number;
  halfLen: number;
  halfW: number;
}

/** An eye on its way from a stroke to an oval, or back. */
export function morphPoses(a: EyePose, b: EyePose, t: number): EyePose {
  if (t <= 0.0001) return { ...a, ovalMix: 0, fillRing: null };
  if (t >= 0.995) return { ...b, ovalMix: 0, fillRing: null };
  const [from, to] = [capsuleOf(a), capsuleOf(b)];
  // Round shapes show first and leave last: a half-round capsule looks like a mistake.
  const share = isOval(b) ? 1 - (1 - t) ** 3 : t ** 3;
  const halfLen = Math.max(mix(from.halfLen, to.halfLen, t), 0.0001);
  const halfW = Math.max(mix(from.halfW, to.halfW, t), 0.0001);
  const ovalMix = mix(isOval(a) ? 1 : 0, isOval(b) ? 1 : 0, share);
  const capsule = capsuleEye(halfLen, halfW, {
    off: [mix(from.cx, to.cx, t), mix(from.cy, to.cy, t)],
    tilt: from.ang + lean(from.ang, to.ang) * t,
  });
  return {
    ...capsule,
    lidY: mix(a.lidY, b.lidY, t),
    ...(ovalMix > 0.0001 ? { oval: [halfW, halfLen] as const, ovalMix } : {}),
    fillRing: morphRing(halfLen, halfW, ovalMix),
  };
}

/** A capsule looks the same after half a turn, so no turn needs to be longer than a quarter. */
function lean(from: number, to: number): number {
  const turn = (to - from) % Math.PI;
  if (turn > Math.PI / 2) return turn - Math.PI;
  return turn < -Math.PI / 2 ? turn + Math.PI : turn;
}

function capsuleOf(pose: EyePose): Capsule {
  const [cx, cy] = pose.off;
  if (isOval(pose)) {
    const [rx, ry] = pose.oval;
    return { cx, cy, ang: rx >= ry ? Math.PI / 2 : 0, halfLen: Math.max(rx, ry), halfW: Math.min(rx, ry) };
  }
  const [first, last] = [pose.pts[0], pose.pts.at(-1)];
  if (!first || !last || pose.pts.length < 2) {
    return { cx, cy, ang: pose.tilt, halfLen: pose.wid, halfW: pose.wid };
  }
  const [dx, dy] = [last[0] - first[0], last[1] - first[1]];
  return {
    cx: cx + (first[0] + last[0]) / 2,
    cy: cy + (first[1] + last[1]) / 2,
    ang: Math.atan2(dx, dy) + pose.tilt,
    halfLen: Math.hypot(dx, dy) / 2 + pose.wid,
    halfW: pose.wid,
  };
}

const ringCount = 48;

/** The outline between an upright capsule (0) and an ellipse (1) of the same size. */
function morphRing(halfLen: number, halfW: number, ovalMix: number): Vec2[] {
  const share = clamp(ovalMix, 0, 1);
  const straight = Math.max(0, halfLen - halfW);
  return Array.from({ length: ringCount }, (_, k): Vec2 => {
    const angle = (k / ringCount) * 2 * Math.PI;
    const [c, s] = [Math.cos(angle), Math.sin(angle)];
    const toSide = halfW / Math.max(Math.abs(c), 0.000001);
    const along = straight * Math.abs(s);
    const reach =
      toSide * Math.abs(s) <= straight + 0.000001
        ? toSide
        : along + Math.sqrt(Math.max(0, along * along - straight * straight + halfW * halfW));
    return [mix(reach * c, halfW * c, share), mix(reach * s, halfLen * s, share)];
  });
}
