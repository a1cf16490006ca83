import { type RefObject, useEffect, useRef, useState } from 'react';
import type { PaneSection } from '../settings-rows/paneSections.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** Fewer are seen at a glance. */
const LEAST_SECTIONS = 5;
/** How far down the pane a title counts as reached: a link brings its setting to the middle. */
const REACHED_SHARE = 0.62;

/** The sections of a long pane, in the navigation. */
export function PaneSections({
  pane,
  sections,
}: {
  pane: RefObject<HTMLElement | null>;
  sections: readonly PaneSection[];
}) {
  const say = useTranslate();
  const [current, setCurrent] = useState<HTMLElement | null>(null);
  /** Near the pane's end a chosen section can't come to the top, and still is the one that was chosen. */
  const isLed = useRef(false);
  const isShown = sections.length >= LEAST_SECTIONS;

  useEffect(() => {
    const scroller = pane.current;
    if (!scroller || !isShown) return undefined;
    const read = () => {
      if (isLed.current) return;
      const { top, height } = scroller.getBoundingClientRect();
      const line = scroller.scrollTop === 0 ? top : top + height * REACHED_SHARE;
      const reached = sections.filter(({ element }) => element.getBoundingClientRect().top <= line);
      setCurrent((reached.at(-1) ?? sections[0])?.element ?? null);
    };
    const release = () => {
      isLed.current = false;
    };
    read();
    scroller.addEventListener('scroll', read, { passive: true });
    scroller.addEventListener('scrollend', release);
    return () => {
      scroller.removeEventListener('scroll', read);
      scroller.removeEventListener('scrollend', release);
    };
  }, [pane, sections, isShown]);

  if (!isShown) return null;
  const lead = (element: HTMLElement) => {
    isLed.current = true;
    setCurrent(element);
    element.scrollIntoView({ block: 'start' });
    element.focus({ preventScroll: true });
  };
  return (
    <ul className="tamb-settings__sections" aria-label={say(text.sections)}>
      {sections.map(({ title, element }) => (
        <li key={title}>
          <button
            type="button"
            aria-current={element === current ? 'location' : undefined}
            onClick={() => lead(element)}
          >
            {title}
          </button>
        </li>
      ))}
    </ul>
  );
}
