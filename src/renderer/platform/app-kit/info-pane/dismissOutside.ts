/** Dismisses on a press outside the element, and on Escape anywhere. The returned function ends that. */
export function dismissOnOutsideInteraction(element: Element, dismiss: () => void): () => void {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  const onPointerDown = ({ target }: PointerEvent) => {
    if (!(target instanceof Node && element.contains(target))) dismiss();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.stopPropagation();
    dismiss();
  };
  element.ownerDocument.addEventListener('pointerdown', onPointerDown, options);
  element.ownerDocument.addEventListener('keydown', onKeyDown, options);
  return () => listening.abort();
}
