import { type RefObject, useEffect } from 'react';
import { useClient } from '../../../client/useClient.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';

/** Null while it isn't known what this account gets. */
export const useTryOnArm = (): 'on' | 'off' | null =>
  useStoreSelector(useClient().experiments.snapshots, (experiments) => {
    if (!experiments?.hasAuthenticatedBootstrap) return null;
    return experiments.shoppingTryOnExperimentEnabled ? 'on' : 'off';
  });

/** Logs the experiment's exposure once the user sees the place where a product can be tried on, or could be. */
export function useTryOnExposure(place: RefObject<Element | null>, isOffered: boolean): void {
  const { desktop } = useClient();
  const arm = useTryOnArm();
  useEffect(() => {
    if (!isOffered || arm === null || !place.current) return undefined;
    const observer = new IntersectionObserver((changes) => {
      if (!changes.some(({ isIntersecting }) => isIntersecting)) return;
      observer.disconnect();
      reportOutcome('try-on-exposure', desktop.logShoppingTryOnExperimentExposure());
    });
    observer.observe(place.current);
    return () => observer.disconnect();
  }, [place, isOffered, arm, desktop]);
}
