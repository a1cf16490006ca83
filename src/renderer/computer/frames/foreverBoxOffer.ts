import { type CellView, createCell } from '../../../foundation/resources/cell.ts';

export const CLAIM_PROPERTY = '--tamb-claims-computer';

/** A view offers its screen, and another claims it for a frame of its own. */
export function createForeverBoxOfferStore<Offer extends object>() {
  type Claim = Offer & { frame: HTMLElement };
  const offered = createCell<Offer | null>(null, { name: 'computer.offer' });
  const claimed = createCell<Claim | null>(null, { name: 'computer.claim' });
  // A cell that is set to an equal value keeps the older object, so the latest one is kept here.
  let latestOffer: Offer | null = null;
  let latestClaim: Claim | null = null;
  const covers = createCell(0, { name: 'computer.covers' });
  return {
    offers: offered as CellView<Offer | null>,
    claims: claimed as CellView<Claim | null>,
    covers: covers as CellView<number>,
    /** Returns a function that takes the offer back. */
    offer(value: Offer): () => void {
      latestOffer = value;
      offered.set(value);
      return () => {
        if (latestOffer === value) offered.set(null);
      };
    },
    readOffer: offered.get,
    subscribeToOffer: offered.subscribe,
    claim(frame: HTMLElement | null, offer: Offer | null): () => void {
      if (!frame || !offer) return () => {};
      const claim = { ...offer, frame };
      latestClaim = claim;
      claimed.set(claim);
      frame.style.setProperty(CLAIM_PROPERTY, '1');
      return () => {
        if (latestClaim === claim) claimed.set(null);
        frame.style.removeProperty(CLAIM_PROPERTY);
      };
    },
    readClaim: claimed.get,
    subscribeToClaim: claimed.subscribe,
    /** A preview below another view needs no new pictures. */
    coverPreview(): () => void {
      let isCovering = true;
      covers.update((count) => count + 1);
      return () => {
        if (isCovering) covers.update((count) => count - 1);
        isCovering = false;
      };
    },
    isPreviewCovered: () => covers.get() > 0,
    subscribeToPreviewCover: covers.subscribe,
  };
}
