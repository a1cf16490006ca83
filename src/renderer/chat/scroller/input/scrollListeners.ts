import type { Stop } from '../../../../foundation/ports/listeners.ts';

const directionByKey: Record<string, -1 | 1> = {
  ArrowDown: 1,
  PageDown: 1,
  End: 1,
  ' ': 1,
  ArrowUp: -1,
  PageUp: -1,
  Home: -1,
};

/** Controls that use these keys for themselves. */
const KEY_OWNERS =
  'input, textarea, select, audio, video, [role="slider"], [role="listbox"], [role="menu"], [role="radiogroup"]';

export function keyScrollDirection(event: KeyboardEvent): -1 | 1 | undefined {
  if (event.defaultPrevented || event.altKey || event.ctrlKey || event.metaKey || event.shiftKey)
    return undefined;
  const { target } = event;
  if (target instanceof HTMLElement && target.isContentEditable) return undefined;
  if (target instanceof Element) {
    if (target.closest(KEY_OWNERS)) return undefined;
    if (event.key === ' ' && target.closest('button, summary, [role="button"]')) return undefined;
  }
  return directionByKey[event.key];
}

export interface ScrollHandlers {
  onScroll(): void;
  onScrollEnd(): void;
  onWheel(event: WheelEvent): void;
  onKeyDown(event: KeyboardEvent): void;
  onPointerDown(): void;
  onPointerUp(): void;
  onVisibilityChange(isHidden: boolean): void;
}

export function bindScrollListeners(element: HTMLElement, handlers: ScrollHandlers): Stop {
  const bound = new AbortController();
  const { signal } = bound;
  const page = element.ownerDocument;
  element.addEventListener('scroll', handlers.onScroll, { signal, passive: true });
  element.addEventListener('scrollend', handlers.onScrollEnd, { signal });
  element.addEventListener('wheel', handlers.onWheel, { signal, passive: true });
  element.addEventListener('keydown', handlers.onKeyDown, { signal });
  element.addEventListener('pointerdown', handlers.onPointerDown, { signal });
  // A drag may end anywhere.
  page.addEventListener('pointerup', handlers.onPointerUp, { signal, capture: true });
  page.addEventListener('pointercancel', handlers.onPointerUp, { signal, capture: true });
  page.addEventListener('visibilitychange', () => handlers.onVisibilityChange(page.hidden), { signal });
  return () => bound.abort();
}
