import { useCallback, useEffect, useRef } from 'react';

/** For work that outlives a view, and then has to tell its outcome elsewhere. */
export function useIsMounted(): () => boolean {
  const isMounted = useRef(false);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  return useCallback(() => isMounted.current, []);
}
