import type { Stop } from '../../../foundation/ports/listeners.ts';

export type Place = [node: Node, offset: number];

interface Places {
  /** Null where the browser finds the place by itself. */
  placeOf(event: MouseEvent): Place | null;
  /** Whether a drag that begins there is left to the browser. */
  isForeign?(target: EventTarget | null): boolean;
}

/** Lets a drag over words begin and end where it is meant to, where the browser would take another place. */
export function selectByPlace(view: HTMLElement, { placeOf, isForeign }: Places): Stop {
  let drag: AbortController | undefined;
  /** Where the drag should begin, if the browser would begin it elsewhere. */
  let beginning: Place | null = null;
  const correct = (event: MouseEvent) => {
    const selection = getSelection();
    if (!selection?.focusNode) return;
    const { focusNode, focusOffset } = selection;
    // With each move, the browser goes back to its own beginning.
    if (beginning?.[0].isConnected) selection.setBaseAndExtent(...beginning, focusNode, focusOffset);
    const place = placeOf(event);
    if (place) selection.extend(...place);
  };
  const press = (event: MouseEvent) => {
    beginning = event.shiftKey ? null : placeOf(event);
  };
  const start = ({ target }: Event) => {
    drag?.abort();
    if (isForeign?.(target)) return;
    drag = new AbortController();
    const { signal } = drag;
    let last: MouseEvent | undefined;
    const follow = (event: MouseEvent) => {
      if ((event.buttons & 1) === 0) return drag?.abort();
      last = event;
      // Runs after the browser has selected. If it were kept from that, it would take the next move for one that drags
      // the words away.
      requestAnimationFrame(() => correct(event));
    };
    addEventListener('mousemove', follow, { signal });
    // Near an edge the browser scrolls, and selects anew, while the pointer rests.
    const correctLast = () => last && correct(last);
    document.addEventListener('selectionchange', correctLast, { signal });
    const end = () => {
      correctLast();
      drag?.abort();
    };
    addEventListener('mouseup', end, { signal });
  };
  view.addEventListener('mousedown', press);
  view.addEventListener('selectstart', start);
  return () => {
    drag?.abort();
    view.removeEventListener('mousedown', press);
    view.removeEventListener('selectstart', start);
  };
}
