import { clamp } from '../../../../foundation/clamp.ts';
import { defaultZoom } from '../design/space.ts';
import type { Vec2, Vec3 } from '../geometry/vectors.ts';
import type { CompiledClip } from '../model.ts';
import { sampleTrack } from './sampleTrack.ts';

export interface RestPose {
  /** Pitch, yaw and roll in degrees. */
  rot: Vec3;
  pos: Vec2;
  scl: Vec2;
  zoom: number;
  lids: number;
  expr: string;
  squashAnchor: number;
}

/** The pose that a clip shows where nothing moves. */
export function restPose(clip: CompiledClip): RestPose {
  const pose = clipPose(clip, clip.restTime);
  return { ...pose, lids: clamp(pose.lids, 0, 1) };
}

export function clipPose(clip: CompiledClip, time: number): RestPose {
  return {
    rot: sampleTrack(clip.rotation, time, [0, 0, 0] as Vec3),
    pos: sampleTrack(clip.position, time, [0, 0] as Vec2),
    scl: sampleTrack(clip.squash, time, [1, 1] as Vec2),
    zoom: sampleTrack(clip.zoom, time, [defaultZoom] as const)[0],
    lids: sampleTrack(clip.lids, time, [0] as const)[0],
    expr: expressionAt(clip, time).name,
    squashAnchor: clip.squashAnchor,
  };
}

/** The last key up to this time; before all keys, the first one. */
export function expressionAt(
  { expression }: CompiledClip,
  time: number,
): { name: string; isThroughBlink: boolean } {
  const [first, ...later] = expression;
  if (!first) return { name: 'neutral', isThroughBlink: true };
  return later.reduce((current, key) => (key.t <= time + 1e-9 ? key : current), first);
}
