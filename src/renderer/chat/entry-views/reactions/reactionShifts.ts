import { type RefObject, useCallback, useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';

const SLIDE_ID = 'reaction-shift';
const reactionShiftEasing = 'cubic-bezier(0.2, 0, 0, 1)';
const SLIDE_MS = 200;
const ANCHOR_SLIDE_MS = 150;

function cancelSlide(element: Element): void {
  for (const animation of element.getAnimations()) if (animation.id === SLIDE_ID) animation.cancel();
}

function slide(element: Element, from: string, duration = SLIDE_MS): void {
  cancelSlide(element);
  element.animate({ translate: [from, '0 0'] }, { id: SLIDE_ID, duration, easing: reactionShiftEasing });
}

const placesOf = (strip: HTMLElement | null) =>
  new Map([...(strip?.querySelectorAll('button') ?? [])].map((chip) => [chip, chip.offsetLeft]));

/** Chips slide to their new places when one comes or goes. Gives the strip's element callback. */
export function useReactionStripShift(): (strip: HTMLElement | null) => (() => void) | undefined {
  const strip = useRef<HTMLElement>(null);
  const places = useRef(new Map<HTMLElement, number>());
  useLayoutEffect(() => {
    const now = placesOf(strip.current);
    for (const [chip, left] of now) {
      const offset = (places.current.get(chip) ?? left) - left;
      if (offset === 0 || prefersReducedMotion()) continue;
      // A new slide starts from where a running one has got to.
      slide(chip, `${offset + (Number.parseFloat(getComputedStyle(chip).translate) || 0)}px 0`);
    }
    places.current = now;
  });
  return useCallback((element) => {
    strip.current = element;
    if (!element) return;
    // Places that a resize has changed are no reason to slide.
    const observer = new ResizeObserver(() => {
      places.current = placesOf(element);
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
}

/** Call it just before the element changes its size: the siblings above it slide to their new places. */
export function shiftSiblingsOnResize(element: Element): void {
  const topOf = (box: Element) => box.getBoundingClientRect().top;
  const ownTop = topOf(element);
  const above = [...(element.parentElement?.children ?? [])]
    .map((sibling) => ({ sibling, top: topOf(sibling) }))
    .filter(({ top }) => top < ownTop);
  if (above.length === 0) return;
  const observer = new ResizeObserver(() => {
    observer.disconnect();
    for (const { sibling, top } of above) {
      cancelSlide(sibling);
      const offset = top - topOf(sibling);
      if (Math.abs(offset) >= 0.5) slide(sibling, `0 ${offset}px`);
    }
  });
  observer.observe(element);
}

/** For an element beside the strip, which slides when the strip comes or goes. */
export function useReactionShiftAnchor(hasReactions: boolean): RefObject<HTMLElement | null> {
  const anchor = useRef<HTMLElement>(null);
  const last = useRef<{ hasReactions: boolean; leftPx: number }>(null);
  useLayoutEffect(() => {
    const [element, before] = [anchor.current, last.current];
    last.current = element && { hasReactions, leftPx: element.offsetLeft };
    if (!element || !before || before.hasReactions === hasReactions) return;
    const offset = before.leftPx - element.offsetLeft;
    if (offset !== 0 && !prefersReducedMotion()) slide(element, `${offset}px 0`, ANCHOR_SLIDE_MS);
  });
  return anchor;
}
