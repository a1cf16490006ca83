export interface CardGhost {
  element: HTMLElement;
  /** From the corner of the box over which the ghost moves. */
  top: number;
  left: number;
  width: number;
  opacity: number;
}

/**
 * A copy of a card's body that an animation can move over the dialog. It can be neither pressed nor read out. Null where
 * there is nothing to see. `rects` are places that were measured before the card moved.
 */
export function cloneCardBodyGhost(
  body: HTMLElement,
  box: Pick<DOMRect, 'top' | 'left'>,
  rects: ReadonlyMap<Element, DOMRect> = new Map(),
): CardGhost | null {
  const { top, left, width, height } = rects.get(body) ?? body.getBoundingClientRect();
  if (height === 0) return null;
  const shownOpacity = Number.parseFloat(getComputedStyle(body).opacity);
  const opacity = Number.isNaN(shownOpacity) ? 1 : shownOpacity;
  if (opacity === 0) return null;
  const element = body.cloneNode(true);
  if (!(element instanceof HTMLElement)) throw new Error('cloned card body is not an element');
  for (const one of [element, ...element.querySelectorAll('[id]')]) one.removeAttribute('id');
  element.setAttribute('aria-hidden', 'true');
  element.inert = true;
  return { element, top: top - box.top, left: left - box.left, width, opacity };
}
