import { frameScroll } from '../../../foundation/frames/frameScroll.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import type { ContentFrameHandle } from './openContentFrame.ts';

/** How far the browser itself scrolls by these keys. */
function scrollOf({ key, shiftKey }: KeyboardEvent, heightPx: number): number | undefined {
  const pagePx = heightPx * 0.875;
  switch (key) {
    case 'ArrowUp':
      return -40;
    case 'ArrowDown':
      return 40;
    case 'PageUp':
      return -pagePx;
    case 'PageDown':
      return pagePx;
    case ' ':
      return shiftKey ? -pagePx : pagePx;
    case 'Home':
      return -1e7;
    case 'End':
      return 1e7;
    default:
      return undefined;
  }
}

/**
 * Scrolls a frame while its stage has the focus. Only the user may move the focus into the frame itself, since that
 * gives the frame the user's keys and the right to open links.
 */
export function scrollByKeys({ element, post }: ContentFrameHandle): Stop {
  const stage = element.closest<HTMLElement>('[role="dialog"]');
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.target !== stage || event.ctrlKey || event.metaKey || event.altKey) return;
    const topPx = scrollOf(event, element.clientHeight);
    if (topPx === undefined) return;
    event.preventDefault();
    post(frameScroll(topPx));
  };
  stage?.addEventListener('keydown', onKeyDown);
  return () => stage?.removeEventListener('keydown', onKeyDown);
}
