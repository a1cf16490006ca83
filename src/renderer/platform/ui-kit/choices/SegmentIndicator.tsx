import { useLayoutEffect, useRef } from 'react';
import { measureIndicator } from './measureIndicator.ts';

/** Slides behind the chosen item of the track that it stands in. */
export function SegmentIndicator({ selected }: { selected: unknown }) {
  const indicator = useRef<HTMLSpanElement>(null);

  useLayoutEffect(() => {
    place(indicator.current!);
  }, [selected]);

  useLayoutEffect(() => {
    const element = indicator.current!;
    if (typeof ResizeObserver === 'undefined') return;
    const track = element.parentElement!;
    const watched = new Set<Element>();
    const watch = () => {
      for (const part of [track, ...track.children]) {
        if (!watched.has(part)) observer.observe(part);
        watched.add(part);
      }
    };
    const observer = new ResizeObserver(() => {
      place(element);
      watch();
    });
    watch();
    return () => observer.disconnect();
  }, []);

  return (
    <span
      ref={indicator}
      className="ui-segmented__indicator"
      data-component="segmented-control-indicator"
      hidden
      aria-hidden
    />
  );
}

function place(indicator: HTMLElement): void {
  const box = measureIndicator(indicator.parentElement!);
  indicator.hidden = !box || box.width === 0 || box.height === 0;
  if (!box) return;
  indicator.style.transform = `translate(${box.left}px, ${box.top}px)`;
  indicator.style.width = `${box.width}px`;
  indicator.style.height = `${box.height}px`;
}
