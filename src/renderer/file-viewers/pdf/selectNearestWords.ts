import { clamp } from '../../../foundation/clamp.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import { type Place, selectByPlace } from '../../platform/behaviours/selectByPlace.ts';

const WORDS = '.tamb-pdf-page__text span:not(.markedContent, [role="img"])';

/**
 * A drag beside the words of a PDF is meant for the nearest ones. Each line is positioned by itself, so the browser
 * would select to the end of the page or, from beside the page, all text before it.
 */
export const selectNearestWords = (view: HTMLElement): Stop =>
  selectByPlace(view, {
    placeOf: (event) =>
      event.target instanceof Element && event.target.closest(WORDS) ? null : nearestWords(view, event),
  });

export function nearestWords(
  view: Element,
  { clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>,
): Place | null {
  const { top, bottom } = view.getBoundingClientRect();
  const y = clamp(clientY, top, bottom);
  let nearest: { node: Node; box: DOMRect; away: number } | undefined;
  for (const words of view.querySelectorAll(WORDS)) {
    const box = words.getBoundingClientRect();
    // In the gap between two lines, another column may have a line.
    const apart = Math.max(0, Math.abs(y - clamp(y, box.top, box.bottom)) - box.height / 4);
    // Words on the pointer's own line count before any above or below it.
    const away = apart * 1000 + Math.abs(clientX - clamp(clientX, box.left, box.right));
    if (words.firstChild && (!nearest || away < nearest.away))
      nearest = { node: words.firstChild, box, away };
  }
  return nearest ? placeIn(nearest, clientX) : null;
}

function placeIn({ node, box }: { node: Node; box: DOMRect }, x: number): Place {
  const start: Place = [node, 0];
  const end: Place = [node, node.textContent?.length ?? 0];
  const [left, right] = node.parentElement?.matches(':dir(rtl)') ? [end, start] : [start, end];
  if (x <= box.left) return left;
  if (x >= box.right) return right;
  const place = document.caretPositionFromPoint(x, (box.top + box.bottom) / 2);
  return place?.offsetNode === node ? [node, place.offset] : end;
}
