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
  // Observing an element reports it once, so a child that comes or goes is heard of too.
  const children = new MutationObserver(observeAll);
  children.observe(element, { childList: true });
  return () => {
    sizes.disconnect();
    children.disconnect();
  };
}
