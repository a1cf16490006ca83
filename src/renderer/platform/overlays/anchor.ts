import type { VirtualElement } from '@floating-ui/dom';

/** Whatever a popup can stand beside: an element, a range of text, or a bare rectangle. */
export type Anchor = Element | VirtualElement;

/** The least distance between a popup and the edges of the window. */
export const viewportMarginPx = 8;

export const anchorOfRange = (range: Range): VirtualElement => ({
  getBoundingClientRect: () => range.getBoundingClientRect(),
  getClientRects: () => range.getClientRects(),
  contextElement:
    range.startContainer instanceof Element
      ? range.startContainer
      : (range.startContainer.parentElement ?? undefined),
});

/** The element that tells when an anchor moves. */
export const contextOf = (anchor: Anchor): Element | undefined =>
  anchor instanceof Element ? anchor : anchor.contextElement;

export function placeAt(element: HTMLElement, { x, y }: { x: number; y: number }): void {
  element.style.left = `${Math.round(x)}px`;
  element.style.top = `${Math.round(y)}px`;
}
