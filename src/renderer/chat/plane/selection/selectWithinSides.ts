import { clamp } from '../../../../foundation/clamp.ts';
import type { Stop } from '../../../../foundation/ports/listeners.ts';
import { isEditableField } from '../../composer/stray-input/documentInput.ts';

const isWritten = (target: EventTarget | null) =>
  isEditableField(target instanceof Text ? target.parentElement : target);

/**
 * Whoever drags beyond a side of the conversation means the beginning or end of the line. The browser would go on to what
 * stands there, such as another conversation, or select all that follows.
 */
export function selectWithinSides(view: HTMLElement): Stop {
  let drag: AbortController | undefined;
  const follow = ({ buttons, clientX, clientY }: MouseEvent) => {
    if ((buttons & 1) === 0) return drag?.abort();
    const { left, top, bottom } = view.getBoundingClientRect();
    const first = left + view.clientLeft + 1;
    const x = clamp(clientX, first, first + view.clientWidth - 2);
    if (x === clientX) return;
    // After the browser has selected. Kept from that, it would take the next move for one that drags the words away.
    requestAnimationFrame(() => {
      const selection = getSelection();
      const place = document.caretPositionFromPoint(x, clamp(clientY, top + 1, bottom - 1));
      if (!selection?.rangeCount || !place || !view.contains(place.offsetNode)) return;
      if (!isWritten(place.offsetNode)) selection.extend(place.offsetNode, place.offset);
    });
  };
  const start = ({ target }: Event) => {
    drag?.abort();
    if (isWritten(target)) return;
    drag = new AbortController();
    addEventListener('mousemove', follow, { signal: drag.signal });
  };
  view.addEventListener('selectstart', start);
  return () => {
    drag?.abort();
    view.removeEventListener('selectstart', start);
  };
}
