/** Tells of a new size of the element or one of its children, and of children that come or go. */
export function observeContent(
  element: Element,
  { onResize, onMutate }: { onResize(): void; onMutate(): void },
): () => void {
  const sizes = new ResizeObserver(onResize);
  sizes.observe(element);
  for (const child of element.children) sizes.observe(child);

  const children = new MutationObserver((changes) => {
    for (const { addedNodes, removedNodes } of changes) {
      for (const node of addedNodes) if (node instanceof Element) sizes.observe(node);
      for (const node of removedNodes) if (node instanceof Element) sizes.unobserve(node);
    }
    onMutate();
  });
  children.observe(element, { childList: true });

  return () => {
    sizes.disconnect();
    children.disconnect();
  };
}

/** Runs a task with the next frame, once however often it is asked for. */
export function onNextFrame(task: () => void): { request(): void; cancel(): void } {
  let frame = 0;
  const cancel = () => cancelAnimationFrame(frame);
  return {
    request() {
      cancel();
      frame = requestAnimationFrame(task);
    },
    cancel,
  };
}
