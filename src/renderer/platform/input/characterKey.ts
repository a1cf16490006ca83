import { isComposingKey } from './composingKey.ts';

/** Whether the key by itself writes a letter, a figure, a sign or a blank. */
export const isCharacterKey = (event: KeyboardEvent): boolean =>
  !event.metaKey && !event.ctrlKey && !event.altKey && !isComposingKey(event) && /^.$/u.test(event.key);
