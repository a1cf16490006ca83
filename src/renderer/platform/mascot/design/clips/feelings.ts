import { blinks, breathing, type DesignClip, type DesignKey } from './clip.ts';

interface Hop {
  at: number;
  height: number;
  length: number;
}

/** Crouch, leap, land: the body stretches on its way and flattens where it meets the ground. */
function hops(list: readonly Hop[]): { position: DesignKey[]; squash: DesignKey[] } {
  return {
    position: list.flatMap(({ at, height, length }) => [
      { t: at, v: [0, 0], ease: 'out' as const },
      { t: at + length / 2, v: [0, height], ease: 'in' as const },
      { t: at + length, v: [0, 0] },
    ]),
    squash: list.flatMap(({ at, height, length }) => {
      const bend = Math.min(0.12, 0.05 + 0.3 * height);
      return [
        { t: at - 0.12, v: [1, 1] },
        { t: at, v: [1 + bend, 1 - bend], ease: 'out' as const },
        { t: at + length * 0.25, v: [1 - bend * 0.6, 1 + bend * 0.7] },
        { t: at + length * 0.75, v: [1 - bend * 0.3, 1 + bend * 0.35], ease: 'in' as const },
        { t: at + length, v: [1 + bend, 1 - bend], ease: 'over' as const },
        { t: at + length + 0.2, v: [1, 1] },
      ];
    }),
  };
}

export const excitedClips: readonly DesignClip[] = [
  {
    squashAnchor: -1,
    duration: 2.6,
    workArea: { start: 2.4 },
    tracks: {
      ...hops([
        { at: 0.2, height: 0.2, length: 0.36 },
        { at: 0.98, height: 0.14, length: 0.32 },
      ]),
      rotation: [
        { t: 0, v: [4, 0, 0] },
        { t: 0.4, v: [6, 0, 4], ease: 'swell' },
        { t: 1.12, v: [6, 0, -4], ease: 'swell' },
        { t: 1.6, v: [4, 0, 0] },
      ],
      expression: [{ t: 0, v: 'wide' }, ...blinks(2)],
    },
  },
];

export const happyClips: readonly DesignClip[] = [
  {
    squashAnchor: -1,
    duration: 3.2,
    tracks: {
      rotation: [
        { t: 0, v: [2, 0, 0], ease: 'swell' },
        { t: 0.8, v: [4, 3, 4.5], ease: 'swell' },
        { t: 2.4, v: [4, -3, -4.5], ease: 'swell' },
        { t: 3.2, v: [2, 0, 0] },
      ],
      squash: breathing(3.2, 2, 0.022),
    },
  },
];

export const celebrateClips: readonly DesignClip[] = [
  {
    squashAnchor: -1,
    duration: 2.5,
    tracks: {
      ...hops([
        { at: 0.16, height: 0.46, length: 0.72 },
        { at: 1.2, height: 0.22, length: 0.46 },
      ]),
      rotation: [
        { t: 0.2, v: [0, 0, 0], ease: 'inOut' },
        { t: 0.86, v: [0, 360, 0] },
        { t: 1.2, v: [0, 360, 0], ease: 'swell' },
        { t: 1.45, v: [4, 360, 7], ease: 'swell' },
        { t: 1.9, v: [2, 360, -4], ease: 'swell' },
        { t: 2.3, v: [0, 360, 0] },
      ],
    },
  },
];
