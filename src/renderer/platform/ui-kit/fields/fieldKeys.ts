import type { KeyboardEvent, KeyboardEventHandler } from 'react';

/**
 * While an input method composes a word, Enter accepts it and Escape drops it. Neither may reach the list, dialog or
 * form around the field.
 */
export function fieldKeys<E extends Element>(callers?: KeyboardEventHandler<E>): KeyboardEventHandler<E> {
  return (event: KeyboardEvent<E>) => {
    callers?.(event);
    if (!event.defaultPrevented && event.nativeEvent.isComposing) event.stopPropagation();
  };
}
