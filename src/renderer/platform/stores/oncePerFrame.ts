import type { Store } from './sharedSubscription.ts';

/**
 * The same store, for a view that is costly to draw. A change is told at once, but those that follow before the next
 * frame are told as one: a burst of 500 events costs a few renderings, not 500.
 */
export const oncePerFrame = <S>(store: Store<S>): Store<S> => ({
  get: () => store.get(),
  subscribe(tell) {
    let frame: number | null = null;
    let isOwed = false;
    const onChange = () => {
      isOwed = frame !== null;
      if (isOwed) return;
      frame = requestAnimationFrame(() => {
        frame = null;
        if (isOwed) onChange();
      });
      tell();
    };
    const stop = store.subscribe(onChange);
    return () => {
      if (frame !== null) cancelAnimationFrame(frame);
      stop();
    };
  },
});
