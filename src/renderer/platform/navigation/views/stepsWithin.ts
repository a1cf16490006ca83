import { useEffect, useEffectEvent } from 'react';
import { type EntrypointLink, linkKey } from '../entrypointLink.ts';

const steps = new Map<string, () => void>();

/** For a view with pages of its own, which are no steps of the history: “Back” leaves them first. */
export function useStepBackWithin(link: EntrypointLink, step: (() => void) | null): void {
  const canStep = step !== null;
  const take = useEffectEvent(() => step?.());
  useEffect(() => {
    if (!canStep) return undefined;
    const key = linkKey(link);
    steps.set(key, () => take());
    return () => void steps.delete(key);
  }, [link, canStep]);
}

/** False when the view has no such step left. */
export function stepBackWithin(link: EntrypointLink | undefined): boolean {
  const step = link && steps.get(linkKey(link));
  step?.();
  return step !== undefined;
}
