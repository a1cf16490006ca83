import { stageMarkers } from './markers.ts';

/** Focus in here hasn't moved on: it is still in the stage, in what the stage opened, or behind a cover. */
const excluded = `[${stageMarkers.stage}], [data-tamb-overlay-layer], [aria-hidden="true"]`;

const canTakeFocus = (element: HTMLElement) =>
  element.isConnected &&
  !element.matches(':disabled') &&
  !element.closest('[inert]') &&
  element.checkVisibility();

/** Gives the focus back to the target once it is lost, unless the user has already put it somewhere else. */
export function watchFocusReturn(target: HTMLElement, startsByKeyboard = true): void {
  const page = target.ownerDocument;
  const watch = new AbortController();
  const options = { capture: true, signal: watch.signal };
  let isByKeyboard = startsByKeyboard;

  const returnLostFocus = () => {
    if (watch.signal.aborted || page.activeElement !== page.body || !canTakeFocus(target)) return;
    watch.abort();
    target.focus({ preventScroll: true, focusVisible: isByKeyboard });
  };

  // The scrim is a child of the body, and the last part of a stage to be removed.
  const removals = new MutationObserver(returnLostFocus);
  removals.observe(page.body, { childList: true });
  watch.signal.addEventListener('abort', () => removals.disconnect());

  const noteInput = ({ type }: Event) => {
    isByKeyboard = type === 'keydown';
  };
  const noteFocus = ({ target: focused }: FocusEvent) => {
    if (focused instanceof Element && !focused.closest(excluded)) watch.abort();
  };
  page.addEventListener('pointerdown', noteInput, options);
  page.addEventListener('keydown', noteInput, options);
  page.addEventListener('focusin', noteFocus, options);
  // While the focus moves, the body has it. By the next frame it has arrived, or is lost.
  page.addEventListener('focusout', () => requestAnimationFrame(returnLostFocus), options);
}
