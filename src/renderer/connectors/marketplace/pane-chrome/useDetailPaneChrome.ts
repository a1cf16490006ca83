import { type RefObject, useCallback, useEffect, useState } from 'react';

/** Whether the pane's large title can be seen. `pending`: that is being found out. */
export type HeroTitle = 'unmeasured' | 'none' | 'pending' | 'visible' | 'hidden';

interface DetailPaneChromeOptions {
  /** Whether the header should be compact. That begins once the pane has settled, and ends at once. */
  compact: boolean;
  paneKey: string;
  /** The pane's transition is over. */
  paneSettled: boolean;
  rootRef: RefObject<HTMLElement | null>;
}

const isHidden = (element: Element) => element.closest('[aria-hidden="true"]') !== null;

/** How the header of a pane looks, by what lies under it. */
export function useDetailPaneChrome({ compact, paneKey, paneSettled, rootRef }: DetailPaneChromeOptions) {
  const [isCompact, setCompact] = useState(compact);
  const [shownKey, setShownKey] = useState(paneKey);
  const [isLifted, setLifted] = useState(false);
  const [heroTitle, setHeroTitle] = useState<HeroTitle>('unmeasured');
  if (isCompact !== compact && (!compact || paneSettled)) setCompact(compact);
  if (shownKey !== paneKey) {
    setShownKey(paneKey);
    setLifted(false);
    setHeroTitle('unmeasured');
  }

  useEffect(() => {
    const root = rootRef.current;
    if (!compact || !root) return;
    const noteScroll = ({ target }: Event) => {
      if (target instanceof Element && root.contains(target) && !isHidden(target))
        setLifted(target.scrollTop > 0);
    };
    // Any part of the pane may scroll, and its event doesn't bubble.
    const options = { capture: true, passive: true };
    root.addEventListener('scroll', noteScroll, options);
    return () => root.removeEventListener('scroll', noteScroll, options);
  }, [compact, rootRef]);

  /** To be used as the ref of the pane's scroll area. */
  const observeHeroTitle = useCallback((viewport: HTMLElement | null) => {
    if (!viewport || isHidden(viewport)) return;
    const title = viewport.querySelector('[data-detail-hero-title]');
    if (!title) return setHeroTitle('none');
    setHeroTitle('pending');
    const observer = new IntersectionObserver(
      (entries) => {
        const last = entries.at(-1);
        if (last && !isHidden(viewport)) setHeroTitle(last.isIntersecting ? 'visible' : 'hidden');
      },
      { root: viewport },
    );
    observer.observe(title);
    return () => observer.disconnect();
  }, []);
  return { compact: isCompact && compact, lifted: isLifted && compact, heroTitle, observeHeroTitle };
}
