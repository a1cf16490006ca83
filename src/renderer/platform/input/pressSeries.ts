/** What a person takes for one thing to press, also when its icon changes. */
const CONTROL = `a, button, input, select, textarea, label, summary, [role="button"], [role="link"], [role="tab"],
  [role^="menuitem"], [role="option"], [role="treeitem"], [role="checkbox"], [role="radio"], [role="switch"]`;
/** Browsers count as far, and then begin anew. */
const MOST_PRESSES = 3;

interface Press {
  /** Null for plain text, and for what lies around a dialog. */
  control: Element | null;
  place: Element | null;
}

/**
 * Many people double-click everything, and what they press may go at once: a row, a step, a question. The later presses
 * of a double or triple click then land on whatever has come under the pointer, and do nothing there. Browsers count
 * them by time and place alone, and begin anew when the hand has moved by 3 pixels.
 */
export function keepSeriesToOneControl(): () => void {
  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  /** The latest one first. Of a press on a disabled button, pages hear only the beginning. */
  let presses: Press[] = [];

  const onPointerDown = (event: PointerEvent) => {
    const control = pressedElement(event)?.closest(CONTROL) ?? null;
    presses = [{ control, place: control?.parentElement ?? null }, ...presses].slice(0, MOST_PRESSES);
  };
  const onMouse = (event: MouseEvent) => {
    const [last] = presses;
    const first = presses[event.detail - 1];
    // Whoever goes back by a mouse's button for that goes on from wherever the pointer then is.
    if (event.button !== 0 || !last || !first || isOfOneControl(first, last)) return;
    // Where somebody writes, a press only chooses a place or a word.
    if (event.target instanceof Element && event.target.matches(':read-write')) return;
    event.preventDefault();
    event.stopPropagation();
  };
  addEventListener('pointerdown', onPointerDown, options);
  for (const type of ['mousedown', 'mouseup', 'click', 'dblclick'] as const)
    addEventListener(type, onMouse, options);
  return () => ended.abort();
}

/** A menu keeps what lies around it from answering, but a person sees it and presses it, and then again. */
function pressedElement({ target, clientX, clientY }: PointerEvent): Element | undefined {
  if (!(target instanceof Element)) return undefined;
  return target.matches('.ui-menu-backdrop') ? document.elementsFromPoint(clientX, clientY)[1] : target;
}

/** One that was drawn anew in the same place, with the same name, is still the same to a person. */
const isOfOneControl = (first: Press, last: Press) =>
  first.control === last.control ||
  (first.control?.isConnected === false && first.place === last.place && nameOf(first) === nameOf(last));

const nameOf = ({ control }: Press) => control?.getAttribute('aria-label') ?? control?.textContent;
