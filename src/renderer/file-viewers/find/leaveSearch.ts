import type { KeyboardEvent } from 'react';
import { isComposingKey } from '../../platform/input/composingKey.ts';
import { isKeyHandled, takeKey } from '../../platform/input/unusedEscape.ts';

/** Escape in a text that is searched ends the search, and only the next one closes the view. `close` gives whether there was one. */
export function leaveSearch({ nativeEvent: event }: KeyboardEvent, close: () => boolean): void {
  const isMeant = event.key === 'Escape' && !isKeyHandled(event) && !isComposingKey(event);
  if (isMeant && close()) takeKey(event);
}
