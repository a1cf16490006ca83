import { easingOf } from '../motion.ts';
import { TRANSITION_MS } from './runTransition.ts';

/** The stage gets a head start, so that there is something for the composer to land in. */
const DELAY_MS = 60;

export interface ComposerSettle {
  composer: HTMLElement;
  /** The composer's visible box, which lies inside it. */
  frame: HTMLElement;
  /** Place of the chat's composer when the stage opened. */
  from: DOMRectReadOnly;
  isOpening: boolean;
}

const poseOf = (widthPx: number, translate: string): Keyframe => ({
  width: `${widthPx}px`,
  maxWidth: `${widthPx}px`,
  translate,
});

/** Moves a stage's own composer from the place of the chat's composer to its own, or back. */
export function settleComposer({ composer, frame, from, isOpening }: ComposerSettle): void {
  const now = poseOf(composer.getBoundingClientRect().width, getComputedStyle(composer).translate);
  for (const running of composer.getAnimations()) running.cancel();
  const restPx = composer.getBoundingClientRect().width;
  const startPx = restPx + from.width - frame.getBoundingClientRect().width;

  // The frame is centred, so its place depends on the width.
  Object.assign(composer.style, { width: `${startPx}px`, maxWidth: `${startPx}px` });
  const { left, top } = frame.getBoundingClientRect();
  Object.assign(composer.style, { width: '', maxWidth: '' });

  const start = poseOf(startPx, `${from.left - left}px ${from.top - top}px`);
  const easing = easingOf(composer, 'enter');
  if (isOpening)
    composer.animate([start, poseOf(restPx, '0 0')], {
      easing,
      delay: DELAY_MS,
      duration: TRANSITION_MS - DELAY_MS,
      fill: 'backwards',
    });
  else composer.animate([now, start], { easing, duration: TRANSITION_MS, fill: 'forwards' });
}
