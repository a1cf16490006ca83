import { isComposingKey } from './composingKey.ts';

/** Enter sends a prompt, wherever it is written. Shift+Enter and Alt+Enter begin a new line. */
export const isSendKey = (event: KeyboardEvent): boolean =>
  event.key === 'Enter' && !event.shiftKey && !event.altKey && !isComposingKey(event);
