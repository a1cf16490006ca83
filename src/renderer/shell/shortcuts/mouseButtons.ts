const directions: Readonly<Record<number, 1 | -1>> = { 3: -1, 4: 1 };

/** Takes the mouse's back and forward buttons away from the browser, until the returned function is called. */
export function attachMouseNavigationButtons(
  element: HTMLElement,
  navigate: (direction: 1 | -1) => void,
): () => void {
  let isArmed = false;
  const onButton = (event: MouseEvent) => {
    const direction = directions[event.button];
    const isPress = event.type === 'mousedown';
    if (!direction || !(isPress ? event.isTrusted : isArmed)) return;
    event.preventDefault();
    event.stopPropagation();
    isArmed = event.type !== 'auxclick';
    if (isPress) navigate(direction);
  };
  const listening = new AbortController();
  for (const type of ['mousedown', 'mouseup', 'auxclick'] as const)
    element.addEventListener(type, onButton, { capture: true, signal: listening.signal });
  return () => listening.abort();
}
