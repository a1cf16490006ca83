import { useCallback, useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '../../motion/reducedMotion.ts';

export function animateHeight(card: HTMLElement, from: number): void {
  const to = card.getBoundingClientRect().height;
  if (to === from || prefersReducedMotion()) return;
  const frames = [from, to].map((height) => ({ height: `${height}px`, overflow: 'clip' }));
  card.animate(frames, { duration: 200, easing: 'ease-out' });
}

/** Call `captureHeight` just before the change that alters the card's height. */
export function useCardHeightAnimation() {
  const cardRef = useRef<HTMLUListElement>(null);
  const captured = useRef<number | undefined>(undefined);
  const captureHeight = useCallback(() => {
    captured.current = cardRef.current?.getBoundingClientRect().height;
  }, []);
  useLayoutEffect(() => {
    const [card, from] = [cardRef.current, captured.current];
    captured.current = undefined;
    if (card && from !== undefined) animateHeight(card, from);
  });
  return { cardRef, captureHeight };
}
