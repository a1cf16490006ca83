import { mix } from '../geometry/vectors.ts';
import type { Keyframe } from '../model.ts';

/** A track's value at a time. It stands still before its first key and after its last. */
export function sampleTrack<T extends readonly number[]>(
  keys: readonly Keyframe[],
  time: number,
  without: T,
): T {
  const next = keys.findIndex((key) => key.t > time);
  const after = keys[next];
  const before = keys.at(next < 0 ? -1 : next - 1);
  if (!before) return without;
  if (!after || next === 0) return valueOf(next === 0 ? after : before, without);
  const share = before.ease((time - before.t) / (after.t - before.t));
  return without.map((value, index) =>
    mix(before.v[index] ?? value, after.v[index] ?? value, share),
  ) as unknown as T;
}

const valueOf = <T extends readonly number[]>(key: Keyframe | undefined, without: T): T =>
  without.map((value, index) => key?.v[index] ?? value) as unknown as T;
