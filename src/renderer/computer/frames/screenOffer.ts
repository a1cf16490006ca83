import { useLayoutEffect } from 'react';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { createForeverBoxOfferStore } from './foreverBoxOffer.ts';

/** The window's preview offers its screen here, by the screen's address. */
export const screenOffer = createForeverBoxOfferStore<{ url: string }>();

/** Takes over the preview's connection. Returns true while the preview still has it. */
export function useScreenClaim(url: string | null, frame: HTMLElement | null): boolean {
  useLayoutEffect(() => screenOffer.coverPreview(), []);
  const isOffered = useStore(screenOffer.offers)?.url === url && url !== null;
  // The claim ends with this view, and not when the preview lets go.
  useLayoutEffect(() => (url === null ? undefined : screenOffer.claim(frame, { url })), [url, frame]);
  return isOffered;
}
