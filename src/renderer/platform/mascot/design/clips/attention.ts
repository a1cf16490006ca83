import { blinks, breathing, type DesignClip, withoutBreath } from './clip.ts';

/** Looks up and away, first to one side, then to the other. */
const ponder = (side: 1 | -1): DesignClip => ({
  squashAnchor: -1,
  duration: 6,
  workArea: { start: 1 },
  tracks: {
    squash: breathing(6, 2),
    rotation: [
      { t: 0, v: [8, 8 * side, 0], ease: 'inOut' },
      { t: 0.5, v: [13, 13 * side, 4 * side], ease: 'swell' },
      { t: 2.8, v: [15, 11 * side, 5 * side], ease: 'inOut' },
      { t: 3.3, v: [12, -12 * side, -3 * side], ease: 'swell' },
      { t: 5.5, v: [13, -9 * side, -4 * side], ease: 'inOut' },
      { t: 6, v: [8, 8 * side, 0] },
    ],
    expression: blinks(0.1, 2.85, 5.5),
  },
});

const squinting: DesignClip = {
  squashAnchor: -1,
  duration: 5,
  workArea: { start: 2 },
  tracks: {
    squash: breathing(5, 2),
    rotation: [
      { t: 0, v: [8, 8, 0], ease: 'inOut' },
      { t: 0.6, v: [6, 10, 6], ease: 'swell' },
      { t: 3.6, v: [8, 8, 7], ease: 'inOut' },
      { t: 4.2, v: [8, 8, 0] },
    ],
    expression: [
      { t: 0, v: 'neutral' },
      { t: 0.7, v: 'squint', cut: false },
      { t: 3.5, v: 'neutral', cut: false },
    ],
  },
};

export const thinkingClips = [ponder(1), ponder(-1), squinting];
export const compactThinkingClips = thinkingClips.map(withoutBreath);

/** Eyes run along a line in small jumps, then return for the next. */
function readLine(start: number): DesignClip['tracks'][string] {
  const jumps = [-11, -6, 0, 5, 11];
  return [
    ...jumps.flatMap((yaw, index) => [
      { t: start + index * 0.34, v: [-4, yaw, 0] },
      { t: start + index * 0.34 + 0.24, v: [-4, yaw, 0], ease: 'out' as const },
    ]),
  ];
}

const reading: DesignClip = {
  squashAnchor: -1,
  duration: 5.4,
  workArea: { start: 0.7 },
  tracks: {
    squash: breathing(5.4, 2, 0.01),
    rotation: [...readLine(0), ...readLine(1.8), ...readLine(3.6), { t: 5.4, v: [-4, -11, 0] }],
    expression: [{ t: 0, v: 'reading' }, ...blinks(1.66, 5.2)],
  },
};

/** Looks up for a moment, as if to say that it is still there. */
const lookUp: DesignClip = {
  squashAnchor: -1,
  duration: 3.6,
  workArea: { start: 0 },
  tracks: {
    squash: breathing(3.6, 1, 0.01),
    rotation: [
      { t: 0, v: [-4, -11, 0], ease: 'linear' },
      { t: 0.8, v: [-4, 2, 0], ease: 'out' },
      { t: 1.15, v: [2, 0, 2] },
      { t: 2.4, v: [2, 0, 2], ease: 'inOut' },
      { t: 2.8, v: [-4, -11, 0] },
    ],
    expression: [
      { t: 0, v: 'reading' },
      { t: 0.85, v: 'neutral', cut: false },
      { t: 2.4, v: 'reading', cut: false },
    ],
  },
};

export const workingClips = [reading, reading, lookUp];

const calmReading = withoutBreath(reading);
export const compactWorkingClips = [calmReading, calmReading, withoutBreath(lookUp)];
