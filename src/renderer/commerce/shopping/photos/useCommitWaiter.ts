import { useCallback, useLayoutEffect, useRef } from 'react';

/** Gives a promise of the view's next commit, for what needs an element that the update is about to draw. */
export function useCommitWaiter(): () => Promise<void> {
  const waiting = useRef<(() => void)[]>([]);
  useLayoutEffect(() => {
    for (const resolve of waiting.current.splice(0)) resolve();
  });
  return useCallback(
    () =>
      new Promise((resolve) => {
        waiting.current.push(resolve);
      }),
    [],
  );
}
