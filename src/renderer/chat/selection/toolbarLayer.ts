import { createOverlayStackEntry } from '../../platform/overlays/openStack.ts';
import { TOOLBAR_ATTRIBUTE } from './selectionSnapshot.ts';

export interface ToolbarLayer {
  setVisible(isVisible: boolean): void;
  release(): void;
}

/** A press on plain text leaves the focus on the body, or on whatever focusable lies around the surface. */
const isOnSurface = (surface: Element, target: EventTarget | null) =>
  target instanceof Element &&
  (surface.contains(target) || target.contains(surface) || target.closest(`[${TOOLBAR_ATTRIBUTE}]`) !== null);

/** Gives the toolbar its place among the overlays, so that Escape closes the topmost one and no other. */
export function trackToolbarLayer(surface: Element, dismiss: () => void): ToolbarLayer {
  const { ownerDocument: document } = surface;
  const entry = createOverlayStackEntry();
  const disarm = entry.arm();
  const unblocking = new MutationObserver(settle);
  let isVisible = false;

  function settle() {
    const isBlocked = surface.closest('[inert], [aria-hidden="true"]') !== null;
    if (isBlocked)
      unblocking.observe(document.body, { subtree: true, attributeFilter: ['inert', 'aria-hidden'] });
    else unblocking.disconnect();
    entry.declareOpen(isVisible && !isBlocked && isOnSurface(surface, document.activeElement));
  }
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.defaultPrevented) return;
    if (!isVisible || !isOnSurface(surface, event.target) || !entry.isTop()) return;
    event.preventDefault();
    event.stopPropagation();
    dismiss();
  };

  const listening = new AbortController();
  const { signal } = listening;
  document.addEventListener('focusin', settle, { signal });
  document.addEventListener('focusout', settle, { signal });
  document.addEventListener('keydown', onKeyDown, { signal, capture: true });
  return {
    setVisible(next) {
      isVisible = next;
      settle();
    },
    release() {
      listening.abort();
      unblocking.disconnect();
      disarm();
    },
  };
}
