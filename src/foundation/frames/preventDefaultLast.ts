/**
 * Keeps the browser from acting on an event that has just set out, but only after the content has had it: content takes
 * an event that is already prevented for one that somebody else has used. If a listener stops the event on its way, it
 * is prevented there. `onUnused` is called if nobody has used it.
 */
export function preventDefaultLast(refused: Event, onUnused?: () => void): void {
  const passed = new AbortController();
  const refuseIfLast = (event: Event) => {
    if (event !== refused || (!event.cancelBubble && event.currentTarget !== globalThis)) return;
    if (!event.defaultPrevented) onUnused?.();
    event.preventDefault();
  };
  for (const place of refused.composedPath())
    for (const capture of [true, false])
      place.addEventListener(refused.type, refuseIfLast, { capture, passive: false, signal: passed.signal });
  setTimeout(() => passed.abort());
}
