import { stageMarkers } from '../markers.ts';

/** Attributes by which a copy could be mistaken for its source. */
const IDENTIFYING = [
  'id',
  'name',
  'for',
  'aria-labelledby',
  'aria-describedby',
  'aria-controls',
  'data-place-id',
  'data-places-map',
  ...Object.values(stageMarkers),
];

const withDescendants = (element: Element) => [element, ...element.querySelectorAll('*')];

/** Copies of the sources above the stage, each where its source lies in `box`. A stage has one such layer at most. */
export function buildMirrorLayer(
  stage: HTMLElement,
  box: DOMRectReadOnly,
  sources: readonly HTMLElement[],
): HTMLElement {
  const mirrors = sources.map((source) => ({
    source,
    at: source.getBoundingClientRect(),
    scrolls: withDescendants(source).map(({ scrollLeft }) => scrollLeft),
  }));
  stage.querySelector(`[${stageMarkers.mirrors}]`)?.remove();

  const layer = stage.ownerDocument.createElement('div');
  layer.setAttribute(stageMarkers.mirrors, '');
  layer.setAttribute('aria-hidden', 'true');
  layer.inert = true;
  layer.style.cssText = 'position: absolute; inset: 0; z-index: 3; pointer-events: none';
  stage.append(layer);

  for (const { source, at, scrolls } of mirrors) {
    const copy = source.cloneNode(true);
    if (!(copy instanceof HTMLElement)) continue;
    Object.assign(copy.style, {
      position: 'absolute',
      left: `${at.left - box.left}px`,
      top: `${at.top - box.top}px`,
      width: `${at.width}px`,
      height: `${at.height}px`,
      margin: '0',
      transform: 'none',
    });
    const parts = withDescendants(copy);
    for (const part of parts) for (const name of IDENTIFYING) part.removeAttribute(name);
    layer.append(copy);
    for (const [index, part] of parts.entries()) if (scrolls[index]) part.scrollLeft = scrolls[index];
  }
  return layer;
}
