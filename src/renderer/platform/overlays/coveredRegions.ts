import { useLayoutEffect } from 'react';
import { shellCovers } from './shellCovers.ts';

const regionAttribute = 'data-shell-region';

/** Finds covered regions, which are hidden from assistive technology too. */
export const coveredRegionSelector = `[${regionAttribute}][aria-hidden="true"]`;

/**
 * Asks the covers themselves, not the page: a dialog that closes gives the focus back before the regions behind
 * it are drawn again.
 */
export function isInCoveredRegion(element: Element): boolean {
  const covered = shellCovers.covered();
  for (let region = element.closest(`[${regionAttribute}]`); region; region = regionAround(region))
    if (covered.has(region.getAttribute(regionAttribute)!)) return true;
  return false;
}

const regionAround = (region: Element) => region.parentElement?.closest(`[${regionAttribute}]`) ?? null;

/** Covers every region of the window. It ends with the render that closes the surface, so that the focus can go back at once. */
export function useCoveredShell({ isCovered, surface }: { isCovered: boolean; surface: string }): void {
  useLayoutEffect(
    () => (isCovered ? shellCovers.cover({ surface, regions: shellRegions() }) : undefined),
    [isCovered, surface],
  );
}

const shellRegions = (): ReadonlySet<string> =>
  new Set(
    [...document.querySelectorAll(`[${regionAttribute}]`)].map(
      (region) => region.getAttribute(regionAttribute)!,
    ),
  );
