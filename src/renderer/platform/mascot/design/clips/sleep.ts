import { blinks, breathing, type DesignClip } from './clip.ts';

export const sleepingClips: readonly DesignClip[] = [
  {
    squashAnchor: -1,
    duration: 9,
    tracks: {
      squash: breathing(9, 2, -0.034),
      rotation: [
        { t: 0, v: [-5, 0, 3], ease: 'swell' },
        { t: 4.5, v: [-8, 0, 4.5], ease: 'swell' },
        { t: 9, v: [-5, 0, 3] },
      ],
    },
  },
];

/** Stirs, opens its eyes, stretches and shakes off the sleep. */
export const wakingClips: readonly DesignClip[] = [
  {
    squashAnchor: -1,
    duration: 3.4,
    workArea: { start: 3.2 },
    tracks: {
      rotation: [
        { t: 0, v: [-6, 0, 3], ease: 'inOut' },
        { t: 0.9, v: [-3, 0, 0], ease: 'out' },
        { t: 1.5, v: [9, 0, 0] },
        { t: 2, v: [7, 0, 0], ease: 'inOut' },
        { t: 2.16, v: [2, -9, -2] },
        { t: 2.32, v: [2, 9, 2] },
        { t: 2.48, v: [1, -5, -1] },
        { t: 2.66, v: [0, 0, 0] },
      ],
      squash: [
        { t: 0, v: [1.03, 0.97], ease: 'inOut' },
        { t: 0.9, v: [1.05, 0.94], ease: 'out' },
        { t: 1.5, v: [0.94, 1.08], ease: 'swell' },
        { t: 2, v: [0.96, 1.05], ease: 'inOut' },
        { t: 2.4, v: [1, 1] },
      ],
      expression: [{ t: 0, v: 'asleep' }, { t: 1, v: 'neutral', cut: false }, ...blinks(1.45, 2.1, 2.75)],
    },
  },
];
