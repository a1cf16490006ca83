import { useRef } from 'react';
import { captureImageFlight } from './imageFlight.ts';
import { useCommitWaiter } from './useCommitWaiter.ts';

/** Has a product's picture travel between its tile and its page. `view` holds whichever of them is shown. */
export function useProductFlight(view: { current: HTMLElement | null }) {
  const isFlying = useRef(false);
  const nextCommit = useCommitWaiter();
  const tileOf = (productId: string) =>
    view.current?.querySelector(`[data-product-id="${CSS.escape(productId)}"] img`) ?? null;
  const hero = () => view.current?.querySelector('img[data-product-hero]') ?? null;

  async function fly(change: () => void, productId: string, isClosing: boolean) {
    const flight = isFlying.current ? null : captureImageFlight(isClosing ? hero() : tileOf(productId));
    change();
    if (!flight) return;
    isFlying.current = true;
    await nextCommit();
    flight.land(isClosing ? tileOf(productId) : hero(), {
      isClosing,
      onLanded() {
        isFlying.current = false;
      },
    });
  }
  return {
    open: (productId: string, change: () => void) => void fly(change, productId, false),
    close: (productId: string, change: () => void) => void fly(change, productId, true),
  };
}
