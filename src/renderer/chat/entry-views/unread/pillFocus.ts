import { firstRowInView, rowElementsOf } from '../shell/rowFocus.ts';

type Pending = 'bottom-dock' | 'unread-pill' | 'unread-jump';

export interface HandOffFacts {
  isCovered: boolean;
  log: HTMLElement | null;
  isAtBottom: boolean;
  isUnreadJumpSettling: boolean;
}

/** The user has moved on, and would not expect the focus to jump. */
const CANCELLING_EVENTS = ['keydown', 'pointerdown', 'wheel', 'touchstart'];

function firstUnreadRow(log: HTMLElement): HTMLElement | undefined {
  const dividerTop = log.querySelector('.tamb-unread-divider')?.getBoundingClientRect().top ?? Infinity;
  return rowElementsOf(log).find((row) => row.getBoundingClientRect().top >= dividerTop);
}

/** Finds the focus a new place when the button or pill that holds it goes away. */
export function createPillFocusHandoff() {
  let scrollToBottom: HTMLElement | null = null;
  let jumpToLatest: HTMLElement | null = null;
  let pending: Pending | null = null;

  const clear = () => {
    pending = null;
    for (const type of CANCELLING_EVENTS) window.removeEventListener(type, clear, { capture: true });
  };
  const waitForUnreadRow = () => {
    pending = 'unread-jump';
    for (const type of CANCELLING_EVENTS)
      window.addEventListener(type, clear, { capture: true, passive: true });
  };
  const noteRemoved = (element: HTMLElement | null, kind: Pending) => {
    if (element?.contains(document.activeElement)) pending = kind;
  };

  function targetOf(kind: Pending, log: HTMLElement, { isAtBottom, isUnreadJumpSettling }: HandOffFacts) {
    const dockControl = jumpToLatest ?? scrollToBottom;
    if (kind === 'bottom-dock') return isAtBottom ? rowElementsOf(log).at(-1) : dockControl;
    if (kind === 'unread-pill' && !isUnreadJumpSettling) return dockControl ?? firstRowInView(log) ?? log;
    if (document.activeElement !== document.body) return null;
    // Once the jump has settled, the row that it led to is the one in view.
    const row = firstUnreadRow(log) ?? (isUnreadJumpSettling ? undefined : firstRowInView(log));
    if (!row) waitForUnreadRow();
    return row;
  }

  return {
    bindScrollToBottom(button: HTMLElement | null) {
      scrollToBottom = button;
      return () => {
        scrollToBottom = null;
        noteRemoved(button, 'bottom-dock');
      };
    },
    bindJumpToLatestPill(pill: HTMLElement | null) {
      jumpToLatest = pill?.querySelector('.tamb-new-messages-pill__jump') ?? null;
      return () => {
        jumpToLatest = null;
        noteRemoved(pill, 'bottom-dock');
      };
    },
    bindUnreadPill: (pill: HTMLElement | null) => () => noteRemoved(pill, 'unread-pill'),
    handOff(facts: HandOffFacts) {
      const kind = pending;
      clear();
      if (kind && !facts.isCovered && facts.log)
        targetOf(kind, facts.log, facts)?.focus({ preventScroll: true });
    },
    releaseWhenUnmounted: () => clear,
  };
}
