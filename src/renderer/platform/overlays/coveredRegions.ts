import { shellCovers } from './shellCovers.ts';

const regionAttribute = 'data-shell-region';

/** What assistive technology, too, is told to leave alone. */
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
