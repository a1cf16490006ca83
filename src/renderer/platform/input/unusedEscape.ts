const unused = new WeakSet<Event>();

/** For text editors: their library marks each Escape as handled, also one that they have no use for. */
export const noteUnusedEscape = (event: KeyboardEvent): void => void unused.add(event);

/** Marks the key as handled, so that nobody else answers. */
export function markKeyHandled(event: Event): void {
  unused.delete(event);
  event.preventDefault();
}

/** Whether somebody has done something with the key. */
export const isKeyHandled = (event: Event): boolean => event.defaultPrevented && !unused.has(event);
