import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { isEditableField } from '../../platform/input/textFields.ts';
import { keyLabelOf } from './answerParts.ts';

/** More options than this have no letter. */
const LETTERS = 26;

/**
 * The letters of a question's options work only after the keyboard has moved the focus into its row. After a click
 * there, typing goes to the prompt, as everywhere. `choose` says whether the letter has an option.
 */
export function useOptionKeys(
  question: RefObject<HTMLElement | null>,
  choose: (index: number) => boolean,
): void {
  const hasKeyboard = useRef(false);
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const { key, repeat, ctrlKey, altKey, metaKey, target } = event;
    if (!hasKeyboard.current || repeat || ctrlKey || altKey || metaKey || isEditableField(target)) return;
    const index = Array.from({ length: LETTERS }, (_, at) => keyLabelOf(at).toLowerCase()).indexOf(key);
    if (index !== -1 && choose(index)) event.preventDefault();
  });
  useEffect(() => {
    const row = question.current?.closest<HTMLElement>('.tamb-row');
    const listening = new AbortController();
    const { signal } = listening;
    // Any key press makes the focus visible, so this is noted as the focus arrives.
    const noteFocus = () =>
      (hasKeyboard.current = document.activeElement?.matches(':focus-visible') === true);
    row?.addEventListener('focusin', noteFocus, { signal });
    row?.addEventListener('pointerdown', () => (hasKeyboard.current = false), { signal });
    row?.addEventListener('keydown', onKeyDown, { signal });
    return () => listening.abort();
  }, [question]);
}
