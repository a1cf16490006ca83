import { blinks, breathing, type DesignClip, look, withoutBreath } from './clip.ts';

const standing = { squashAnchor: -1 };

const resting: DesignClip = {
  ...standing,
  duration: 6.4,
  tracks: { squash: breathing(6.4, 2), expression: blinks(1.5, 4.7, 5) },
};

const glance = (rotation: readonly number[]): DesignClip => ({
  ...standing,
  duration: 6,
  tracks: {
    squash: breathing(6, 2),
    rotation: look(1.3, 3.1, rotation),
    expression: blinks(1.28, 3.1, 5.2),
  },
});

const lookAround: DesignClip = {
  ...standing,
  duration: 7.2,
  tracks: {
    squash: breathing(7.2, 2),
    rotation: [
      { t: 1, v: [0, 0, 0], ease: 'out' },
      { t: 1.3, v: [3, -15, -1] },
      { t: 2.3, v: [3, -15, -1], ease: 'inOut' },
      { t: 2.75, v: [4, 15, 1] },
      { t: 4, v: [4, 15, 1], ease: 'inOut' },
      { t: 4.4, v: [0, 0, 0] },
    ],
    expression: blinks(2.35, 4.05, 6.2),
  },
};

const wonder: DesignClip = {
  ...standing,
  duration: 6.6,
  tracks: {
    squash: breathing(6.6, 2),
    rotation: look(1.6, 3.8, [4, 7, 8]),
    expression: [
      { t: 0, v: 'neutral' },
      ...blinks(0.8),
      { t: 1.6, v: 'curious' },
      { t: 3.8, v: 'neutral', cut: false },
      ...blinks(5.6),
    ],
  },
};

export const idleClips = [
  resting,
  glance([2, 16, 1]),
  resting,
  glance([3, -16, -1]),
  lookAround,
  glance([12, 9, 2]),
  wonder,
];

export const compactIdleClips = [
  resting,
  glance([2, 18, 0]),
  resting,
  glance([3, -18, 0]),
  resting,
  lookAround,
].map(withoutBreath);
