import type { Page } from '../../desktop-runtime/contract/pages.ts';
import type { Stop } from '../../foundation/ports/listeners.ts';
import type { TrustedPages } from '../../main-core/windows/trustedPages.ts';

/** Tells when what a page had under way has nobody left: it has reloaded, crashed or closed. */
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
