import { useSyncExternalStore } from 'react';
import type { Stop } from '../../../foundation/ports/listeners.ts';

/** Tells when the page's pixel ratio changes: by its own zoom, or on another screen. */
export function watchPixelRatio(onChange: () => void): Stop {
  const listening = new AbortController();
  const watch = () =>
    matchMedia(`(resolution: ${devicePixelRatio}dppx)`).addEventListener(
      'change',
      () => {
        watch();
        onChange();
      },
      { once: true, signal: listening.signal },
    );
  watch();
  return () => listening.abort();
}

const read = () => devicePixelRatio;

export const usePixelRatio = (): number => useSyncExternalStore(watchPixelRatio, read);
