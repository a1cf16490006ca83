import type { EasingName } from '../../motion/easings.ts';

export interface DesignKey {
  /** Seconds from the clip's start. */
  t: number;
  /** Numbers for the body and the lids, a name for the face; "blink" closes the eyes for a moment. */
  v: readonly number[] | string;
  /** Easing on the way to the next key. */
  ease?: EasingName;
  /** False: the face changes while the eyes are closed. */
  cut?: boolean;
}

/**
 * A motion as it is drawn up. `position` is in radii with y up, `rotation` in degrees (up, to the viewer's right,
 * clockwise), `squash` a factor for each axis, `lids` how far the eyes are closed.
 */
export interface DesignClip {
  duration: number;
  tracks: Readonly<Record<string, readonly DesignKey[]>>;
  body?: string;
  /** 1 keeps the top edge in place while squashing, -1 the bottom edge. */
  squashAnchor?: number;
  /** `start` is the moment of the clip that is shown where nothing moves. */
  workArea?: { start: number };
}

export const blinks = (...times: readonly number[]): DesignKey[] => times.map((t) => ({ t, v: 'blink' }));

/** Looks somewhere for a while, and ahead again. */
export const look = (from: number, to: number, rotation: readonly number[]): DesignKey[] => [
  { t: from, v: [0, 0, 0], ease: 'out' },
  { t: from + 0.32, v: rotation },
  { t: to, v: rotation, ease: 'inOut' },
  { t: to + 0.42, v: [0, 0, 0] },
];

/** Slow breaths that fill the whole clip. */
export const breathing = (duration: number, count: number, depth = 0.012): DesignKey[] =>
  Array.from({ length: 2 * count + 1 }, (_, k) => ({
    t: (k / (2 * count)) * duration,
    v: k % 2 === 0 ? [1, 1] : [1 - depth * 0.7, 1 + depth],
    ease: 'swell',
  }));

/**
 * For small marks, on which only the eyes are seen to move: without breaths, there is nothing to draw between their
 * moves.
 */
export function withoutBreath(clip: DesignClip): DesignClip {
  const { squash: _, ...tracks } = clip.tracks;
  return { ...clip, tracks };
}
