import { use, useLayoutEffect, useRef } from 'react';
import { TRANSITION_MS } from '../../../chat/stage/transition/runTransition.ts';
import { StageInvokerContext } from '../../../chat/stage/useCardStage.tsx';
import { captureImageFlight, type ImageFlight } from './imageFlight.ts';
import { useCommitWaiter } from './useCommitWaiter.ts';

/**
 * Has a product's picture travel between its tile and its page. `view` holds whichever of them is shown. `firstId` is the
 * product whose tile in the conversation has opened the stage.
 */
export function useProductFlight(view: { current: HTMLElement | null }, firstId: string | undefined) {
  const invoker = use(StageInvokerContext);
  const isFlying = useRef(false);
  const nextCommit = useCommitWaiter();
  const tileOf = (productId: string) =>
    view.current?.querySelector(`[data-product-id="${CSS.escape(productId)}"] img`) ?? null;
  const hero = () => view.current?.querySelector('img[data-product-hero]') ?? null;
  const pictureInChat = () =>
    invoker?.closest('.tamb-product-card, .tamb-card__row')?.querySelector('[data-product-id] img') ?? null;

  function land(flight: ImageFlight, target: Element | null, isClosing: boolean, durationMs?: number) {
    isFlying.current = true;
    flight.land(target, {
      isClosing,
      durationMs,
      onLanded() {
        isFlying.current = false;
      },
    });
  }
  /** Flies the picture between the conversation and the stage, which may grow or shrink meanwhile. */
  function flyWithStage(from: Element | null, to: Element | null, isClosing: boolean) {
    const flight = isFlying.current ? null : captureImageFlight(from);
    if (flight) land(flight, to, isClosing, TRANSITION_MS);
  }
  async function fly(change: () => void, productId: string, isClosing: boolean) {
    const flight = isFlying.current ? null : captureImageFlight(isClosing ? hero() : tileOf(productId));
    change();
    if (!flight) return;
    isFlying.current = true;
    await nextCommit();
    land(flight, isClosing ? tileOf(productId) : hero(), isClosing);
  }
  // Runs before the stage begins to grow, so that the hero is measured where it will end up.
  useLayoutEffect(() => {
    if (firstId !== undefined) flyWithStage(pictureInChat(), hero(), false);
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- it opens once
  }, []);
  return {
    open: (productId: string, change: () => void) => void fly(change, productId, false),
    close: (productId: string, change: () => void) => void fly(change, productId, true),
    /** Flies the picture back into the conversation. */
    leave(productId: string) {
      if (productId === firstId) flyWithStage(hero(), pictureInChat(), true);
    },
  };
}
