import { useEffect } from 'react';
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
    const onPointerDown = () => {
      if (performance.now() - beganAtMs > SEEN_MS) noteFilledFromOutside(null);
    };
    addEventListener('pointerdown', onPointerDown, { capture: true });
    return () => removeEventListener('pointerdown', onPointerDown, { capture: true });
  }, [isLeftAlone, noteFilledFromOutside]);
  return { isFilled, isLeftAlone, noteUserThere: () => isFilled() && noteFilledFromOutside(null) };
}
