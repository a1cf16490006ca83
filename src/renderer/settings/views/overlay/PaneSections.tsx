import { type RefObject, useEffect, useRef, useState } from 'react';
import type { PaneSection } from '../../../settings-rows/paneSections.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** Fewer are seen at a glance. */
const LEAST_SECTIONS = 5;
/** How far down the pane a title counts as reached. The last ones never come further up. */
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
  /** Whether the focus has gone to a section, by link or by hand. It stays current until the user scrolls on. */
  const isLed = useRef(false);
  const isShown = sections.length >= LEAST_SECTIONS;

  useEffect(() => {
    const scroller = pane.current;
    if (!scroller || !isShown) return undefined;
    const read = () => {
      if (isLed.current) return;
      const { top, height } = scroller.getBoundingClientRect();
      const left = scroller.scrollHeight - scroller.scrollTop - height;
      const share = Math.max(REACHED_SHARE, 1 - left / height);
      const line = scroller.scrollTop === 0 ? top : top + height * share;
      const reached = sections.filter(({ element }) => element.getBoundingClientRect().top <= line);
      setCurrent((reached.at(-1) ?? sections[0])?.element ?? null);
    };
    const release = () => {
      isLed.current = false;
    };
    const follow = () => {
      const around = sections.find(({ element }) => element.contains(document.activeElement));
      if (!around) return;
      isLed.current = true;
      setCurrent(around.element);
    };
    read();
    follow();
    const ended = new AbortController();
    const { signal } = ended;
    scroller.addEventListener('scroll', read, { passive: true, signal });
    scroller.addEventListener('focusin', follow, { signal });
    for (const sign of ['wheel', 'pointerdown', 'keydown'])
      scroller.addEventListener(sign, release, { passive: true, signal });
    return () => ended.abort();
  }, [pane, sections, isShown]);

  if (!isShown) return null;
  const lead = (element: HTMLElement) => {
    element.focus({ preventScroll: true });
    element.scrollIntoView({ block: 'start' });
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
