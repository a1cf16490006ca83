import { type RefCallback, useCallback } from 'react';

export const surfaceSlot = 'zellds-modal-surface';

/** Heights as they are drawn, in pixels. */
export function watchHeight(element: Element, onChange: (height: number) => void): () => void {
  const observer = new ResizeObserver(([entry]) => {
    const height = entry?.borderBoxSize[0]?.blockSize;
    if (height !== undefined) onChange(height);
  });
  observer.observe(element, { box: 'border-box' });
  return () => observer.disconnect();
}

/** Tells the styles of the whole dialog how tall one of its parts is. */
export function useSurfaceSizeVariable(name: `--${string}`): RefCallback<HTMLElement> {
  return useCallback(
    (element) => {
      const surface = element?.closest<HTMLElement>(`[data-slot="${surfaceSlot}"]`);
      if (!element || !surface) return;
      const stop = watchHeight(element, (height) => surface.style.setProperty(name, `${height}px`));
      return () => {
        stop();
        surface.style.removeProperty(name);
      };
    },
    [name],
  );
}
