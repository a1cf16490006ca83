import type { AgentPaneTab } from '../../../foundation/model/bots/agentPane.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import type { PaneRequest } from '../../client/shellActions.ts';
import { PANE_VIEWS, type PaneView } from './paneViews.ts';

export interface ShownView {
  key: PaneView;
  automationId: string | null;
}

const SECTION_OF_TAB: Partial<Record<AgentPaneTab, string>> = {
  routines: '.tamb-routines-section',
  computer: '.tamb-computer-preview',
  members: '.tamb-group-members-section',
};

/** Scrolls only as far as needed for the whole section to show, if it fits. */
function reveal(section: HTMLElement, scroller: HTMLElement): void {
  const [shown, place] = [scroller.getBoundingClientRect(), section.getBoundingClientRect()];
  if (place.top < shown.top || place.bottom > shown.bottom) scroller.scrollTop += place.top - shown.top;
  section.tabIndex = -1;
  section.focus({ preventScroll: true });
}

/** The code of most sections loads when they are first shown. Whoever has gone elsewhere by then is left there. */
function revealOnceThere(selector: string, scroller: HTMLElement): void {
  const observer = new MutationObserver(() => {
    const section = scroller.querySelector<HTMLElement>(selector);
    const isAwaited = document.activeElement === scroller && scroller.scrollTop === 0;
    if (section || !isAwaited) observer.disconnect();
    if (section && isAwaited) reveal(section, scroller);
  });
  observer.observe(scroller, { childList: true, subtree: true });
}

/**
 * Moves focus and scroll position for the view that a container now shows, and returns that view. The container's
 * parent is what scrolls. `request`: one that hasn't been handled yet.
 */
export function followView(container: HTMLElement, previous: ShownView | null, request: PaneRequest | null) {
  const { view: key, automation: automationId = null } = container.dataset;
  const scroller = container.parentElement;
  if (!isOneOf(PANE_VIEWS, key) || !scroller) return previous;
  const shown: ShownView = { key, automationId };
  const find = (selector: string) =>
    (scroller.closest('.tamb-info-pane') ?? scroller).querySelector<HTMLElement>(selector);

  if (request && key === 'overview' && request.automationId === undefined) {
    const selector = request.overviewTab && SECTION_OF_TAB[request.overviewTab];
    const section = selector && find(selector);
    if (section) reveal(section, scroller);
    else {
      scroller.tabIndex = -1;
      scroller.focus();
      scroller.scrollTop = 0;
      if (selector) revealOnceThere(selector, scroller);
    }
    return shown;
  }
  const isAskedFor = request?.section === key;
  if (!isAskedFor && (!previous || (previous.key === key && previous.automationId === automationId)))
    return shown;

  scroller.scrollTop = 0;
  const leftRoutine = automationId === null && previous?.automationId;
  const isBack = automationId === null && key === 'overview';
  const target =
    (leftRoutine && find(`[data-automation-row="${CSS.escape(leftRoutine)}"]`)) ||
    find(isBack ? `[data-info-row="${previous?.key}"]` : '.tamb-info-pane__back button');
  // The row that led here may stand further down.
  target?.focus({ preventScroll: !isBack });
  return shown;
}
