import { stageMarkers } from '../markers.ts';

/** Takes the presses over a box on screen. It lies just before the element, and on top of it. */
export function fixedCover(element: HTMLElement, box: DOMRectReadOnly): Element {
  const known = element.previousElementSibling;
  if (known?.hasAttribute(stageMarkers.cover)) return known;

  const cover = element.ownerDocument.createElement('div');
  cover.setAttribute(stageMarkers.cover, '');
  cover.setAttribute('aria-hidden', 'true');
  cover.style.cssText = `position: fixed; z-index: 4; pointer-events: auto; left: ${box.left}px; top: ${box.top}px; width: ${box.width}px; height: ${box.height}px`;
  element.before(cover);
  // A transformed ancestor shifts what is fixed inside it.
  const landed = cover.getBoundingClientRect();
  cover.style.left = `${2 * box.left - landed.left}px`;
  cover.style.top = `${2 * box.top - landed.top}px`;
  return cover;
}
