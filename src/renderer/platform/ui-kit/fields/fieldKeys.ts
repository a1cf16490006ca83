import type { KeyboardEvent, KeyboardEventHandler } from 'react';
import { isComposingKey } from '../../input/composingKey.ts';

/**
 * While an input method composes a word, Enter accepts it and Escape drops it. Neither may reach the list, dialog or
 * form around the field.
 */
export function fieldKeys<E extends Element>(callers?: KeyboardEventHandler<E>): KeyboardEventHandler<E> {
  return (event: KeyboardEvent<E>) => {
    callers?.(event);
    if (!event.defaultPrevented && isComposingKey(event.nativeEvent)) event.stopPropagation();
  };
}
