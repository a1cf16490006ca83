import { type RefCallback, useCallback, useState } from 'react';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import type { Direction } from '../../../platform/input/readingDirection.ts';
import type { Rect } from './rects.ts';

function watchResizes(elements: readonly (Element | null)[], onResize: () => void): () => void {
  if (typeof ResizeObserver === 'undefined') return () => {};
  const observer = new ResizeObserver(onResize);
  for (const element of elements) if (element) observer.observe(element);
  return () => observer.disconnect();
}

const unlessSame =
  <Value>(next: Value) =>
  (known: Value) =>
    structuralEquals(known, next) ? known : next;

export function useElementSize(): { attach: RefCallback<HTMLElement>; width: number; height: number } {
  const [size, setSize] = useState({ width: 0, height: 0 });
  const attach = useCallback((element: HTMLElement | null) => {
    if (!element) return undefined;
    const measure = () => setSize(unlessSame({ width: element.clientWidth, height: element.clientHeight }));
    measure();
    return watchResizes([element], measure);
  }, []);
  return { attach, ...size };
}

type MeasuredBox = { direction: Direction; box: Rect } | null;

/** Where the element lies in its offset parent. A change of direction moves it without a resize, so it is measured anew. */
export function useElementBox(direction: Direction): { ref: RefCallback<HTMLElement>; box: Rect | null } {
  const [measured, setMeasured] = useState<MeasuredBox>(null);
  const ref = useCallback(
    (element: HTMLElement | null) => {
      if (!element) return undefined;
      return watchResizes([element, element.offsetParent], () => {
        const { offsetLeft: left, offsetTop: top, offsetWidth: width, offsetHeight: height } = element;
        const box = { left, top, right: left + width, bottom: top + height };
        setMeasured(unlessSame<MeasuredBox>(width > 0 && height > 0 ? { direction, box } : null));
      });
    },
    [direction],
  );
  return { ref, box: measured?.direction === direction ? measured.box : null };
}
