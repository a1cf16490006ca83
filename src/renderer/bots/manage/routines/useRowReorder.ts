import { useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';

const DURATION_MS = 260;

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
    if (order === '' || prefersReducedMotion()) return;
    const slides = rowsIn(cardRef.current).flatMap((row) => {
      const offset = (tops.get(row.dataset.tasksRow) ?? row.offsetTop) - row.offsetTop;
      if (offset === 0) return [];
      const easing = getComputedStyle(row).getPropertyValue('--mivren-easing-enter');
      return row.animate({ translate: [`0 ${offset}px`, '0 0'] }, { duration: DURATION_MS, easing });
    });
    return () => slides.forEach((slide) => slide.cancel());
  }, [order]);
  function capture(): void {
    captured.current = new Map(rowsIn(cardRef.current).map((row) => [row.dataset.tasksRow, row.offsetTop]));
  }
  return { cardRef, capture };
}
