import { type Ref, type RefCallback, useCallback } from 'react';

/** Gives an element to a caller's ref, of whatever kind. The returned function takes it back. */
export function giveRef<T>(ref: Ref<T> | undefined, element: T): () => void {
  if (typeof ref !== 'function') {
    if (ref) ref.current = element;
    return () => {
      if (ref) ref.current = null;
    };
  }
  const cleanUp = ref(element);
  return () => (cleanUp ? cleanUp() : void ref(null));
}

/** For a component that needs a ref to its element besides the caller's. */
export function useBothRefs<T>(one: Ref<T> | undefined, other: Ref<T> | undefined): RefCallback<T> {
  return useCallback(
    (element: T | null) => {
      if (!element) return;
      const releases = [giveRef(one, element), giveRef(other, element)];
      return () => {
        for (const release of releases) release();
      };
    },
    [one, other],
  );
}
