import type { Page } from '../../../desktop-runtime/contract/pages.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import type { TrustedPages } from '../../../main-core/windows/trustedPages.ts';
import type { BoxPresence } from '../../box/presence/boxPresence.ts';
import { whenPageLeaves } from '../../main-edge/whenPageLeaves.ts';

/** Which pages show the box's screen, for which it stays awake. */
export interface ComputerViews {
  note(page: Page, isOpen: boolean): Promise<void>;
}

export function createComputerViews({
  pages,
  boxPresence,
}: {
  pages: Pick<TrustedPages, 'appWindowOf'>;
  boxPresence: Pick<BoxPresence, 'noteComputerOpen'>;
}): ComputerViews {
  const openIn = new Map<Page, Stop>();
  const note = (page: Page, isOpen: boolean) => {
    openIn.get(page)?.();
    if (isOpen)
      openIn.set(
        page,
        whenPageLeaves(pages, page, () => leave(page)),
      );
    else openIn.delete(page);
    return boxPresence.noteComputerOpen(openIn.size > 0);
  };
  /** A page that ends doesn't say that its view does. */
  const leave = (page: Page) => {
    note(page, false).catch((error: unknown) =>
      reportDesktopEdgeFailure('box-host', 'client-presence', error),
    );
  };
  return { note };
}
