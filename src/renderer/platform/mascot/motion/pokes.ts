import { clamp } from '../../../../foundation/clamp.ts';
import { unreachable } from '../../../../foundation/errors/unreachable.ts';
import type { Vec2 } from '../geometry/vectors.ts';

export type PokeKind = 'spin' | 'nod' | 'bounce';

/** A short motion on top of whatever the mascot does. */
export interface Poke {
  poke: PokeKind;
  /** Seconds since it began. */
  t: number;
  turns: number;
}

export interface PokeOffsets {
  pitch: number;
  yaw: number;
  lift: number;
  squash: Vec2;
}

/** Downward, in degrees. */
const nodAngle = -17;
const bounceHeight = 0.42;

export function pokeSeconds({ poke, turns }: Pick<Poke, 'poke' | 'turns'>): number {
  switch (poke) {
    case 'spin':
      return 0.5 + 0.32 * Math.abs(turns);
    case 'nod':
      return 0.52;
    case 'bounce':
      return 0.74;
    default:
      return unreachable(poke);
  }
}

/** Rises and falls between two moments. */
const bump = (p: number, from: number, to: number) =>
  p > from && p < to ? Math.sin((Math.PI * (p - from)) / (to - from)) ** 2 : 0;

export function pokeOffsets(pokes: readonly Poke[]): PokeOffsets {
  let [pitch, yaw, lift, wide, tall] = [0, 0, 0, 1, 1];
  for (const running of pokes) {
    const p = Math.min(1, running.t / pokeSeconds(running));
    if (running.poke === 'spin') yaw += 180 * running.turns * (1 - Math.cos(Math.PI * p));
    if (running.poke === 'nod') pitch += nodAngle * bump(p, 0, 1);
    if (running.poke !== 'bounce') continue;
    const ground = bump(p, 0, 0.18) + bump(p, 0.82, 1);
    const air = bump(p, 0.18, 0.82);
    lift += bounceHeight * Math.sin(Math.PI * clamp((p - 0.14) / 0.72, 0, 1));
    wide *= 1 + 0.08 * ground - 0.04 * air;
    tall *= 1 - 0.1 * ground + 0.06 * air;
  }
  return { pitch, yaw, lift, squash: [wide, tall] };
}
