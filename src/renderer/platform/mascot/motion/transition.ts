import type { CompiledClip } from '../model.ts';
import { easings } from './easings.ts';
import type { RestPose } from './restPose.ts';

const duration = 0.36;

/** The way from one pose to another. */
export function transitionClip(a: RestPose, b: RestPose): CompiledClip {
  const track = (from: readonly number[], to: readonly number[]) => [
    { t: 0, v: from, ease: easings.swell },
    { t: duration, v: to, ease: easings.linear },
  ];
  return {
    duration,
    body: 'blob',
    squashAnchor: a.squashAnchor,
    restTime: 0,
    inspect: 'transition',
    position: track(a.pos, b.pos),
    rotation: track(
      a.rot,
      b.rot.map((angle, axis) => nearestTurn(a.rot[axis] ?? 0, angle)),
    ),
    squash: track(a.scl, b.scl),
    zoom: track([a.zoom], [b.zoom]),
    lids: a.lids === 0 && b.lids === 0 ? [] : track([a.lids], [b.lids]),
    expression: [],
  };
}

/** The same direction, reached without going all the way round. */
const nearestTurn = (from: number, to: number) => to + 360 * Math.round((from - to) / 360);
