import type { Page } from '../../desktop-runtime/contract/pages.ts';
import type { Stop } from '../../foundation/ports/listeners.ts';
import type { TrustedPages } from '../../main-core/windows/trustedPages.ts';

/** Tells when a page has reloaded, crashed or closed, and nobody is left for what it had under way. */
export function whenPageLeaves(
  pages: Pick<TrustedPages, 'appWindowOf'>,
  page: Page,
  onLeft: () => void,
): Stop {
  const stops = [
    page.onProcessGone(onLeft),
    page.onNavigation(({ phase, leavesDocument }) => {
      if (phase === 'committed' && leavesDocument) onLeft();
    }),
    pages.appWindowOf(page)?.on('closed', onLeft),
  ];
  return () => stops.forEach((stop) => stop?.());
}
