import { prefersReducedMotion } from '../../platform/motion/reducedMotion.ts';

export const STAGE_MOTION_MS = 150;

export const mayAnimate = (element: Element): boolean => !prefersReducedMotion() && 'animate' in element;

/** Script animations can't name a variable, so the theme's curve is looked up. */
export const easingOf = (element: Element, curve: 'enter' | 'exit'): string =>
  getComputedStyle(element).getPropertyValue(`--mivren-easing-${curve}`) || 'ease';
