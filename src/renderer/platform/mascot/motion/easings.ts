import type { Easing } from '../model.ts';

/** How a value travels from one key to the next. */
export const easings = {
  linear: (share) => share,
  in: (share) => share * share,
  out: (share) => 1 - (1 - share) ** 3,
  inOut: (share) => (share < 0.5 ? 4 * share ** 3 : 1 - 4 * (1 - share) ** 3),
  /** Leaves and arrives gently: for breathing and swaying. */
  swell: (share) => (1 - Math.cos(Math.PI * share)) / 2,
  /** Goes a little too far and comes back. */
  over: (share) => 1 + 2.4 * (share - 1) ** 3 + 1.4 * (share - 1) ** 2,
  hold: () => 0,
} satisfies Record<string, Easing>;

export type EasingName = keyof typeof easings;
