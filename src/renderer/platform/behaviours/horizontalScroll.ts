import { type RefCallback, useCallback, useState } from 'react';
import { type Direction, directionOf, mirrorForDirection } from '../input/readingDirection.ts';
import { prefersReducedMotion } from '../motion/reducedMotion.ts';
import { startDragScroll } from './dragScroll.ts';
import { observeExtent } from './observeExtent.ts';
import { horizontalWheelDelta } from './wheelDelta.ts';

const scrollerAttribute = 'data-tamb-horizontal-scroller';

/** Scrolls a strip with any mouse: by its wheel, and by dragging. */
export function attachHorizontalWheelScroll(element: HTMLElement): () => void {
  element.setAttribute(scrollerAttribute, '');
  element.style.overflowX = 'hidden';
  element.style.overscrollBehaviorX = 'auto';
  let stopDrag = () => {};

  const onPointerDown = (event: PointerEvent) => {
    if (event.button !== 0 || !event.isPrimary) return;
    stopDrag();
    stopDrag = startDragScroll(element, event);
  };

  const stopWheel = attachWheel(element);
  element.addEventListener('pointerdown', onPointerDown);
  return () => {
    stopDrag();
    stopWheel();
    element.removeEventListener('pointerdown', onPointerDown);
    element.style.removeProperty('overflow-x');
    element.style.removeProperty('overscroll-behavior-x');
    element.removeAttribute(scrollerAttribute);
  };
}

/** For the `ref` of a strip that the browser scrolls, but not by a wheel that only turns up and down. */
export const scrollByWheel = (strip: HTMLElement | null) => (strip ? attachWheel(strip) : undefined);

function attachWheel(element: HTMLElement): () => void {
  const onWheel = (event: WheelEvent) => {
    const deltaPx = horizontalWheelDelta(event, element, directionOf(element));
    if (!deltaPx || canScrollInside(event, element, deltaPx)) return;
    const before = element.scrollLeft;
    element.scrollLeft += deltaPx;
    // At its end the strip leaves the wheel to the page.
    if (element.scrollLeft !== before && event.cancelable) event.preventDefault();
  };
  element.addEventListener('wheel', onWheel, { capture: true, passive: false });
  return () => element.removeEventListener('wheel', onWheel, { capture: true });
}

function canScrollInside(event: WheelEvent, strip: HTMLElement, deltaPx: number): boolean {
  const path = event.composedPath();
  return path
    .slice(0, path.indexOf(strip))
    .some((inner) => inner instanceof HTMLElement && hasRoom(inner, deltaPx));
}

function hasRoom(element: HTMLElement, deltaPx: number): boolean {
  const rangePx = element.scrollWidth - element.clientWidth;
  const isScroller =
    element.hasAttribute(scrollerAttribute) || /auto|scroll/.test(getComputedStyle(element).overflowX);
  if (!isScroller || rangePx <= 0) return false;
  // Read from right to left, positions run from 0 down.
  const fromLeftPx = element.scrollLeft + (directionOf(element) === 'rtl' ? rangePx : 0);
  return deltaPx < 0 ? fromLeftPx >= 1 : rangePx - fromLeftPx >= 1;
}

export interface ScrollerEdges {
  /** Whether there is more towards the start. */
  back: boolean;
  forward: boolean;
}

export interface HorizontalScroller {
  attach: RefCallback<HTMLElement>;
  direction: Direction;
  edges: ScrollerEdges;
  scroll(direction: -1 | 1): void;
}

interface Measure extends ScrollerEdges {
  direction: Direction;
}

/** A strip with buttons to either side. `stepOf` says how far one press of a button leads. */
export function useHorizontalScroller(stepOf: (element: HTMLElement) => number): HorizontalScroller {
  const [strip, setStrip] = useState<HTMLElement | null>(null);
  const [{ direction, back, forward }, setMeasure] = useState<Measure>({
    direction: 'ltr',
    back: false,
    forward: false,
  });

  const attach = useCallback((element: HTMLElement | null) => {
    if (!element) return;
    const measure = () => setMeasure((last) => sameOrNext(last, measureStrip(element)));
    setStrip(element);
    measure();
    const releases = [attachHorizontalWheelScroll(element), observeExtent(element, measure)];
    element.addEventListener('scroll', measure, { passive: true });
    return () => {
      element.removeEventListener('scroll', measure);
      for (const release of releases) release();
      setStrip(null);
    };
  }, []);

  const scroll = (step: -1 | 1) =>
    strip?.scrollBy({
      left: mirrorForDirection(step * stepOf(strip), directionOf(strip)),
      behavior: prefersReducedMotion() ? 'auto' : 'smooth',
    });
  return { attach, direction, edges: { back, forward }, scroll };
}

/** Positions end in fractions on some screens; a strip within one device pixel of its end is at its end. */
function measureStrip(element: HTMLElement): Measure {
  const ratio = window.devicePixelRatio;
  const rangePx = element.scrollWidth - element.clientWidth;
  const positionPx = Math.abs(element.scrollLeft);
  return {
    direction: directionOf(element),
    back: Math.round(positionPx * ratio) > 1,
    forward: Math.round((rangePx - positionPx) * ratio) > 1,
  };
}

const sameOrNext = (last: Measure, next: Measure): Measure =>
  last.back === next.back && last.forward === next.forward && last.direction === next.direction ? last : next;
