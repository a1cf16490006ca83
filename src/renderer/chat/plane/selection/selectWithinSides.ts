import { clamp } from '../../../../foundation/clamp.ts';
import type { Stop } from '../../../../foundation/ports/listeners.ts';
import { isEditableField } from '../../composer/stray-input/documentInput.ts';

const ROW = '[data-row-id]';

type Place = [node: Node, offset: number];

const isWritten = (target: EventTarget | null) =>
  isEditableField(target instanceof Text ? target.parentElement : target);

/**
 * Whoever drags beyond a side of the conversation means the beginning or end of the line. The browser would go on to what
 * stands there, such as another conversation, or select all that follows. Below the last message or above the first one,
 * it would take any other for the nearest.
 */
export function selectWithinSides(view: HTMLElement): Stop {
  let drag: AbortController | undefined;
  /** Where a drag begins that the browser would begin elsewhere. */
  let beginning: Place | null = null;
  /** Null where the browser finds the place by itself. */
  const placeOf = ({ clientX, clientY, target }: MouseEvent): Place | null => {
    if (target instanceof Element && view.contains(target) && !target.closest(ROW)) {
      const rows = [...view.querySelectorAll(ROW)];
      const [first, last] = [rows[0], rows.at(-1)];
      if (first && clientY < first.getBoundingClientRect().top) return [first, 0];
      if (last && clientY > last.getBoundingClientRect().bottom) return [last, last.childNodes.length];
    }
    const { left, top, bottom } = view.getBoundingClientRect();
    const first = left + view.clientLeft + 1;
    const x = clamp(clientX, first, first + view.clientWidth - 2);
    if (x === clientX) return null;
    const place = document.caretPositionFromPoint(x, clamp(clientY, top + 1, bottom - 1));
    if (!place || !view.contains(place.offsetNode) || isWritten(place.offsetNode)) return null;
    return [place.offsetNode, place.offset];
  };
  const follow = (event: MouseEvent) => {
    if ((event.buttons & 1) === 0) return drag?.abort();
    // After the browser has selected. Kept from that, it would take the next move for one that drags the words away.
    requestAnimationFrame(() => {
      const selection = getSelection();
      if (!selection?.focusNode) return;
      const { focusNode, focusOffset } = selection;
      // With each move it goes back to its own beginning.
      if (beginning?.[0].isConnected) selection.setBaseAndExtent(...beginning, focusNode, focusOffset);
      const place = placeOf(event);
      if (place) selection.extend(...place);
    });
  };
  const press = (event: MouseEvent) => {
    beginning = event.shiftKey ? null : placeOf(event);
  };
  const start = ({ target }: Event) => {
    drag?.abort();
    if (isWritten(target)) return;
    drag = new AbortController();
    addEventListener('mousemove', follow, { signal: drag.signal });
  };
  view.addEventListener('mousedown', press);
  view.addEventListener('selectstart', start);
  return () => {
    drag?.abort();
    view.removeEventListener('mousedown', press);
    view.removeEventListener('selectstart', start);
  };
}
