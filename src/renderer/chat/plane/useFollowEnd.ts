import { type RefCallback, useCallback, useRef, useState } from 'react';

/** Closer to the end than this, the reader is at the end. */
const NEAR_PX = 32;

const distanceToEnd = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement) =>
  scrollHeight - scrollTop - clientHeight;

export interface EndFollowing {
  /** For the element that scrolls; its first child holds the content. */
  attach: RefCallback<HTMLElement>;
  isAtEnd: boolean;
  scrollToEnd(): void;
}

/** Keeps the end in view while the content grows, until the reader goes up to read. */
export function useFollowEnd(): EndFollowing {
  const scroller = useRef<HTMLElement>(null);
  const follows = useRef(true);
  const [isAtEnd, setIsAtEnd] = useState(true);

  const follow = useCallback((isFollowing: boolean) => {
    follows.current = isFollowing;
    setIsAtEnd(isFollowing);
  }, []);
  const scrollToEnd = useCallback(() => {
    follow(true);
    scroller.current?.scrollTo({ top: scroller.current.scrollHeight });
  }, [follow]);

  const attach = useCallback(
    (element: HTMLElement | null) => {
      if (!element) return;
      scroller.current = element;
      // Observers run before the page is painted, so no new line is ever seen below the edge.
      const observer = new ResizeObserver(() => {
        if (follows.current) element.scrollTop = element.scrollHeight;
      });
      observer.observe(element);
      if (element.firstElementChild) observer.observe(element.firstElementChild);

      const listening = new AbortController();
      const options = { signal: listening.signal, passive: true };
      // Whoever turns the wheel upward has left the end, even before the page has moved.
      const onWheel = ({ deltaY }: WheelEvent) => {
        if (deltaY < 0 && canScroll(element)) follow(false);
      };
      let lastTop = element.scrollTop;
      const onScroll = () => {
        const goesUp = element.scrollTop < lastTop;
        lastTop = element.scrollTop;
        const distance = distanceToEnd(element);
        // Upward it takes the very end to count: shorter content moves the page up too.
        follow(distance <= (goesUp ? 1 : NEAR_PX) || (follows.current && !goesUp));
      };
      element.addEventListener('wheel', onWheel, options);
      element.addEventListener('scroll', onScroll, options);
      return () => {
        observer.disconnect();
        listening.abort();
        scroller.current = null;
      };
    },
    [follow],
  );
  return { attach, isAtEnd, scrollToEnd };
}

const canScroll = ({ scrollHeight, clientHeight }: HTMLElement) => scrollHeight > clientHeight;
