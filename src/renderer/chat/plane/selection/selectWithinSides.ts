import { clamp } from '../../../../foundation/clamp.ts';
import type { Stop } from '../../../../foundation/ports/listeners.ts';
import { type Place, selectByPlace } from '../../../platform/behaviours/selectByPlace.ts';
import { isEditableField } from '../../../platform/input/textFields.ts';

const ROW = '[data-row-id]';

const isWritten = (target: EventTarget | null) =>
  isEditableField(target instanceof Text ? target.parentElement : target);

/**
 * A drag beyond a side of the conversation is meant to reach the beginning or end of the line. The browser would go on
 * to what stands there, such as another conversation, or select all that follows. Below the last message or above the
 * first one, it would take any other for the nearest.
 */
export function selectWithinSides(view: HTMLElement): Stop {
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
  return selectByPlace(view, { placeOf, isForeign: isWritten });
}
