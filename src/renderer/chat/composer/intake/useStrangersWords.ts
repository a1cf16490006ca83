import { useEffect } from 'react';
import { isEditableField } from '../../../platform/input/isWriting.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import type { ComposerClient } from '../composerRegistry.ts';

/** Until then, a press may be meant for the page whose link has brought this window to the front. */
const SEEN_MS = 1500;

/**
 * Whether a link from outside has filled the composer. It gets no keys then, until the user goes there, or presses
 * anything else here: they have seen the window by now, and write on as in any chat.
 */
export function useStrangersWords({ drafts }: Pick<ComposerClient, 'drafts'>, slotKey: string) {
  const { filledFromOutside, noteFilledFromOutside } = drafts;
  const isFilled = () => filledFromOutside.get() === slotKey;
  const isLeftAlone = useStoreSelector(filledFromOutside, isFilled);
  useEffect(() => {
    if (!isLeftAlone) return undefined;
    const beganAtMs = performance.now();
    const isSeen = () => performance.now() - beganAtMs > SEEN_MS;
    // What has the focus had it before, such as another Bot's row. Enter would open that chat, and what follows go there.
    let isFocusOld = true;
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === 'Tab') isFocusOld = false;
      if (!isFocusOld || !['Enter', ' '].includes(event.key) || isEditableField(event.target)) return;
      event.preventDefault();
      event.stopPropagation();
    };
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    addEventListener('keydown', onKeyDown, options);
    addEventListener('focusin', () => isSeen() && (isFocusOld = false), options);
    addEventListener('pointerdown', () => isSeen() && noteFilledFromOutside(null), options);
    return () => listening.abort();
  }, [isLeftAlone, noteFilledFromOutside]);
  return { isFilled, isLeftAlone, noteUserThere: () => isFilled() && noteFilledFromOutside(null) };
}
