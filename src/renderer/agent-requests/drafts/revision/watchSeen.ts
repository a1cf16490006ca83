import { listenToAttention } from '../../../../foundation/page/attention.ts';

const THRESHOLDS = Array.from({ length: 11 }, (_, step) => step / 10);

/** Tells when half of the element, or half a window of it, shows in a window that the user looks at. */
export function watchSeen(element: Element, onSeen: () => void): () => void {
  let isInView = false;
  const check = () => {
    if (isInView && document.hasFocus() && document.visibilityState === 'visible') onSeen();
  };
  const observer = new IntersectionObserver(
    (observations) => {
      const last = observations.at(-1);
      if (!last) return;
      const wanted = Math.min(last.boundingClientRect.height, last.rootBounds?.height ?? Infinity) / 2;
      isInView = last.isIntersecting && last.intersectionRect.height >= wanted;
      check();
    },
    { threshold: THRESHOLDS },
  );
  observer.observe(element);
  const stopListening = listenToAttention(check);
  return () => {
    observer.disconnect();
    stopListening();
  };
}
