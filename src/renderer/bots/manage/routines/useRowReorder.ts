import { useLayoutEffect, useRef } from 'react';
import { realClock } from '../../../../foundation/clock.ts';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';

const DURATION_MS = 260;
/** The rows move once the service has answered, when a second press may be on its way to where one of them was. */
const STILL_MS = 600;

const rowsIn = (card: HTMLElement | null) => [
  ...(card?.querySelectorAll<HTMLElement>('[data-tasks-row]') ?? []),
];

/** Slides rows to their new places when `order` changes. Call `capture` before what may change it. */
export function useRowReorder(order: string) {
  const cardRef = useRef<HTMLUListElement>(null);
  const captured = useRef(new Map<string | undefined, number>());
  useLayoutEffect(() => {
    const tops = captured.current;
    captured.current = new Map();
    const card = cardRef.current;
    const moved = rowsIn(card).flatMap((row) => {
      const offset = (tops.get(row.dataset.tasksRow) ?? row.offsetTop) - row.offsetTop;
      return offset === 0 ? [] : { row, offset };
    });
    if (!card || moved.length === 0) return;
    const takePresses = () => card.style.removeProperty('pointer-events');
    card.style.pointerEvents = 'none';
    const still = realClock.schedule(STILL_MS, takePresses);
    const slides = (prefersReducedMotion() ? [] : moved).map(({ row, offset }) => {
      const easing = getComputedStyle(row).getPropertyValue('--mivren-easing-enter');
      return row.animate({ translate: [`0 ${offset}px`, '0 0'] }, { duration: DURATION_MS, easing });
    });
    return () => {
      still.dispose();
      takePresses();
      slides.forEach((slide) => slide.cancel());
    };
  }, [order]);
  function capture(): void {
    captured.current = new Map(rowsIn(cardRef.current).map((row) => [row.dataset.tasksRow, row.offsetTop]));
  }
  return { cardRef, capture };
}
