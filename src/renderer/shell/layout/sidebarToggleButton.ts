import { SIDEBAR_COLUMN_ID } from './sidebarTransition.ts';

let hadFocus = false;

function passFocusOn(button: HTMLElement) {
  if (hadFocus) button.focus({ preventScroll: true });
  return () => {
    hadFocus = document.activeElement === button;
    // The next button comes in the same render, or not at all.
    queueMicrotask(() => (hadFocus = false));
  };
}

/** For the buttons that fold and unfold the sidebar. A press replaces the pressed one with another, which takes its focus. */
export const sidebarToggleButton = {
  ref: (button: HTMLElement | null) => (button ? passFocusOn(button) : undefined),
  'data-toggles': SIDEBAR_COLUMN_ID,
};
