import { createDelayPolicy } from '../../../foundation/timing/delay.ts';

/** Less than this is a click. */
const thresholdPx = 5;
const primaryButton = 1;

/** Makes a strip follow the pointer that was pressed on it, until the button is released. */
export function startDragScroll(element: HTMLElement, down: PointerEvent): () => void {
  const { ownerDocument: document } = element;
  const listening = new AbortController();
  const { signal } = listening;
  const startScrollLeft = element.scrollLeft;
  let isActive = false;

  const stop = () => listening.abort();
  const forPointer = (run: (event: PointerEvent) => void) => (event: PointerEvent) => {
    if (event.pointerId === down.pointerId) run(event);
  };

  const move = forPointer((event) => {
    if ((event.buttons & primaryButton) === 0) return stop();
    const travelPx = event.clientX - down.clientX;
    isActive ||= Math.hypot(travelPx, event.clientY - down.clientY) > thresholdPx;
    if (isActive && !isSelectingIn(element)) element.scrollLeft = startScrollLeft - travelPx;
  });
  const end = forPointer((event) => {
    if (isActive && event.type === 'pointerup') swallowClick(element);
    stop();
  });

  document.addEventListener('pointermove', move, { signal });
  for (const name of ['pointerup', 'pointercancel', 'lostpointercapture'] as const)
    document.addEventListener(name, end, { signal });
  document.defaultView?.addEventListener('blur', stop, { signal });
  // Otherwise the browser drags a link along, and the strip stays behind.
  const keepLink = (event: Event) => isSelectingIn(element) || event.preventDefault();
  if (element.scrollWidth > element.clientWidth) element.addEventListener('dragstart', keepLink, { signal });
  return stop;
}

/** The strip isn't dragged while its text is being selected. What is selected elsewhere doesn't matter. */
function isSelectingIn(strip: HTMLElement): boolean {
  const selection = strip.ownerDocument.getSelection();
  return selection?.isCollapsed === false && strip.contains(selection.anchorNode);
}

/** The release after a drag also counts as a click on whatever lies under the pointer. */
function swallowClick(element: HTMLElement): void {
  const swallow = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
  };
  element.addEventListener('click', swallow, { capture: true });
  createDelayPolicy({ name: 'drag-scroll-click', delayMs: 0 }).arm(() =>
    element.removeEventListener('click', swallow, { capture: true }),
  );
}
