import type { KeyboardEvent } from 'react';
import { isComposingKey } from '../../platform/input/composingKey.ts';
import { isKeyHandled, markKeyHandled } from '../../platform/input/unusedEscape.ts';

/**
 * While a text is searched, Escape ends the search, and only the next one closes the view. `close` returns whether
 * there was a search.
 */
export function leaveSearch({ nativeEvent: event }: KeyboardEvent, close: () => boolean): void {
  const isMeant = event.key === 'Escape' && !isKeyHandled(event) && !isComposingKey(event);
  if (isMeant && close()) markKeyHandled(event);
}
