import { useLayoutEffect, useRef } from 'react';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { animateHeight } from '../../../platform/app-kit/info-pane/useCardHeightAnimation.ts';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';

const DURATION_MS = 260;
/**
 * The rows move once the service has answered, and then take no presses for this long: a second one may be on its way
 * to a row's old place.
 */
const STILL_MS = 600;

const rowsIn = (card: HTMLElement | null) => [
  ...(card?.querySelectorAll<HTMLElement>('[data-tasks-row]') ?? []),
];

/** Slides rows to their new places, and the card to its new height, when `order` changes. Call `capture` before that. */
export function useRowReorder(order: string) {
  const cardRef = useRef<HTMLUListElement>(null);
  const captured = useRef<{ tops: Map<string | undefined, number>; height?: number }>({ tops: new Map() });
  useLayoutEffect(() => {
    const { tops, height } = captured.current;
    captured.current = { tops: new Map() };
    const card = cardRef.current;
    if (card && height !== undefined) animateHeight(card, height);
    const moved = rowsIn(card).flatMap((row) => {
      const offset = (tops.get(row.dataset.tasksRow) ?? row.offsetTop) - row.offsetTop;
      return offset === 0 ? [] : { row, offset };
    });
    if (!card || moved.length === 0) return;
    const takePresses = () => card.style.removeProperty('pointer-events');
    card.style.pointerEvents = 'none';
    const still = createDelayPolicy({ name: 'row-reorder-stillness', delayMs: STILL_MS }).arm(takePresses);
    const slides = (prefersReducedMotion() ? [] : moved).map(({ row, offset }) => {
      const easing = getComputedStyle(row).getPropertyValue('--mivren-easing-spring');
      return row.animate({ translate: [`0 ${offset}px`, '0 0'] }, { duration: DURATION_MS, easing });
    });
    return () => {
      still.dispose();
      takePresses();
      slides.forEach((slide) => slide.cancel());
    };
  }, [order]);
  function capture(): void {
    const card = cardRef.current;
    const tops = new Map(rowsIn(card).map((row) => [row.dataset.tasksRow, row.offsetTop]));
    captured.current = { tops, ...(card && { height: card.getBoundingClientRect().height }) };
  }
  return { cardRef, capture };
}
