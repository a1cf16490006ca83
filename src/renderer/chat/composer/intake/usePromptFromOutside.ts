import { useEffect } from 'react';
import { isEditableField } from '../../../platform/input/textFields.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import type { ComposerClient } from '../composerRegistry.ts';

/** Until then, a press may be meant for the page whose link has brought this window to the front. */
const SEEN_MS = 1500;

/** Keys that move the focus on, and that nobody types in a sentence. */
const LEADS_ON = /^(Arrow|Home|End|Page|F\d)/;

const POPUP = '[role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"]';

/**
 * Whether a link from outside has filled the composer. It then gets no keys until the user goes there, or presses
 * anything else here: by then they have seen the window, and write on as in any chat.
 */
export function usePromptFromOutside({ drafts }: Pick<ComposerClient, 'drafts'>, slotKey: string) {
  const { filledFromOutside, noteFilledFromOutside } = drafts;
  const isFilled = () => filledFromOutside.get() === slotKey;
  const isLeftAlone = useStoreSelector(filledFromOutside, isFilled);
  useEffect(() => {
    if (!isLeftAlone) return undefined;
    const beganAtMs = performance.now();
    const isSeen = () => performance.now() - beganAtMs > SEEN_MS;
    // The focus may still be where it was before, such as on another Bot's row, or return there late from a closing
    // dialog. Enter would open that chat, and what is typed next would go there.
    let isFocusOld = true;
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === 'Tab' || (isSeen() && LEADS_ON.test(event.key))) isFocusOld = false;
      if (!isFocusOld || !['Enter', ' '].includes(event.key) || isEditableField(event.target)) return;
      event.preventDefault();
      event.stopPropagation();
    };
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    addEventListener('keydown', onKeyDown, options);
    const onFocusIn = ({ target }: FocusEvent) => {
      if (isSeen() && target instanceof Element && target.closest(POPUP)) isFocusOld = false;
    };
    addEventListener('focusin', onFocusIn, options);
    addEventListener('pointerdown', () => isSeen() && noteFilledFromOutside(null), options);
    return () => listening.abort();
  }, [isLeftAlone, noteFilledFromOutside]);
  return { isFilled, isLeftAlone, noteUserThere: () => isFilled() && noteFilledFromOutside(null) };
}
