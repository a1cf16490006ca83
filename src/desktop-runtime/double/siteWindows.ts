import { createListeners } from '../../foundation/ports/listeners.ts';
import type { SiteWindow, SiteWindows } from '../contract/siteWindows.ts';
import type { PageActs, PageDouble } from './pages.ts';

/** What happens in the window, and what its user does with it. */
export interface SiteWindowHands extends PageActs {
  closeByUser(): void;
}

export function createSiteWindows(makePage: () => PageDouble) {
  const hands = new Map<SiteWindow, SiteWindowHands>();
  const siteWindows: SiteWindows = {
    open() {
      const { page, acts, end } = makePage();
      const closedByUser = createListeners();
      const window: SiteWindow = {
        page,
        get isGone() {
          return page.isGone;
        },
        onClosedByUser: closedByUser.add,
        close: end,
      };
      hands.set(window, {
        ...acts,
        closeByUser() {
          end();
          closedByUser.tell();
        },
      });
      return window;
    },
  };
  return { siteWindows, opened: () => [...hands.values()] };
}
