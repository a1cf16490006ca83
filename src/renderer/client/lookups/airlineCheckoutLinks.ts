import type { CheckoutLink, CheckoutLinkRefusal } from '../../../contracts/coordinator/cardLookups.ts';
import type { Clock } from '../../../foundation/clock.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import { type CardKey, cardArgsOf, cardKeyText, createCardLookup } from './cardLookup.ts';

export interface OfferKey extends CardKey {
  offerId: string;
}

type WithoutLink = { phase: 'idle' | 'resolving' | CheckoutLinkRefusal };
export type CheckoutLinkState = WithoutLink | { phase: 'resolved'; link: CheckoutLink };
export type Checkout = WithoutLink | { phase: 'ready'; url: string };

const ASKED_FROM: readonly Checkout['phase'][] = ['idle', 'failed', 'rate_limited'];

export function createAirlineCheckoutLinks({
  source,
  clock,
}: {
  source: Pick<CoordinatorSource, 'resolveAirlineCheckoutLink'>;
  clock: Clock;
}) {
  const lookup = createCardLookup<OfferKey, CheckoutLinkState>(
    'airlineCheckoutLinks',
    { phase: 'idle' },
    (key) => cardKeyText(key, key.offerId),
  );

  /** A link that has expired is as good as none. */
  function checkoutAt(key: OfferKey): Checkout {
    const state = lookup.stateNow(key);
    if (state.phase !== 'resolved') return state;
    return clock.now() < state.link.expiresAtMs ? { phase: 'ready', url: state.link.url } : { phase: 'idle' };
  }

  return {
    ...lookup.store,
    checkoutAt,
    freshUrlOf(key: OfferKey): string | null {
      const checkout = checkoutAt(key);
      return checkout.phase === 'ready' ? checkout.url : null;
    },
    /** Asks where nothing is known, and again after a failure that may have passed. */
    async resolve(key: OfferKey): Promise<void> {
      if (!ASKED_FROM.includes(checkoutAt(key).phase)) return;
      await lookup.run(key, {
        pending: { phase: 'resolving' },
        failed: { phase: 'failed' },
        async ask() {
          const answer = await source.resolveAirlineCheckoutLink({
            ...cardArgsOf(key),
            offerId: key.offerId,
          });
          return answer.status === 'resolved'
            ? { phase: 'resolved', link: answer }
            : { phase: answer.status };
        },
      });
    },
  };
}
