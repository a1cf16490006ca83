import { useLayoutEffect } from 'react';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { createForeverBoxOfferStore } from './foreverBoxOffer.ts';

/** The preview of this window offers its screen by the address. */
export const screenOffer = createForeverBoxOfferStore<{ url: string }>();

/** Takes the preview's connection over. While the answer is true, the preview still has it. */
export function useScreenClaim(url: string | null, frame: HTMLElement | null): boolean {
  useLayoutEffect(() => screenOffer.coverPreview(), []);
  const isOffered = useStore(screenOffer.offers)?.url === url && url !== null;
  // Not given back when the preview has let go, but when this view does.
  useLayoutEffect(() => (url === null ? undefined : screenOffer.claim(frame, { url })), [url, frame]);
  return isOffered;
}
