/** Tells when an element or what it holds changes size. Where sizes can't be observed, it tells once. */
export function observeExtent(element: HTMLElement, onChange: () => void): () => void {
  if (typeof ResizeObserver === 'undefined') {
    onChange();
    return () => {};
  }
  const sizes = new ResizeObserver(onChange);
  const observeAll = () => {
    sizes.disconnect();
    for (const observed of [element, ...element.children]) sizes.observe(observed);
  };
  observeAll();
  // Observing an element always reports it once, so children that come or go are reported too.
  const children = new MutationObserver(observeAll);
  children.observe(element, { childList: true });
  return () => {
    sizes.disconnect();
    children.disconnect();
  };
}
