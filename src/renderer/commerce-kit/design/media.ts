import { useCallback, useSyncExternalStore } from 'react';

/** Nothing where the page can't tell. */
export const queryMedia = (query: string): MediaQueryList | undefined =>
  typeof window === 'undefined' || !window.matchMedia ? undefined : window.matchMedia(query);

function watch(query: string, onChange: () => void): () => void {
  const list = queryMedia(query);
  list?.addEventListener('change', onChange);
  return () => list?.removeEventListener('change', onChange);
}

export function useMediaQuery(query: string, fallback: boolean | (() => boolean) = false): boolean {
  const subscribe = useCallback((onChange: () => void) => watch(query, onChange), [query]);
  const readFallback = () => (typeof fallback === 'function' ? fallback() : fallback);
  return useSyncExternalStore(subscribe, () => queryMedia(query)?.matches ?? readFallback(), readFallback);
}

/** Set by the page around the kit, for people who want less motion in this app alone. */
const motionAttribute = 'data-reduce-motion';
const motionQueries = ['(prefers-reduced-motion: reduce)', '(forced-colors: active)'];

function subscribeReducedMotion(onChange: () => void): () => void {
  const observer = new MutationObserver(onChange);
  observer.observe(document.documentElement, { attributeFilter: [motionAttribute] });
  const stops = motionQueries.map((query) => watch(query, onChange));
  return () => {
    observer.disconnect();
    for (const stop of stops) stop();
  };
}

export function isMotionReduced(): boolean {
  const wish = document.documentElement.getAttribute(motionAttribute);
  return (wish !== null && wish !== 'false') || motionQueries.some((query) => queryMedia(query)?.matches);
}

export const useReducedMotion = (): boolean =>
  useSyncExternalStore(subscribeReducedMotion, isMotionReduced, () => false);
