import { offersOn } from '../../../card-formats/flights/offersOn.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import {
  CardLookupsMethods,
  OrvoBotFlightBookingLinkOutcome as Outcome,
} from '../../../proto/duzaziru/v1/card_lookups_pb.js';
import { type BackendMethods, backendMethods } from '../../backend/methods.ts';
import { cardAt } from '../cardAt.ts';

const LINK_LIFE_MS = 10 * MINUTE_MS;

/** Only the airline's own offers have a checkout page; an agency's alternate has none. */
export const checkoutLinkMethods = (clock: Clock): BackendMethods =>
  backendMethods('OrvoBotService', CardLookupsMethods, {
    resolveOrvoBotFlightBookingLink({ offerId, ...at }, context) {
      const card = cardAt(at, context);
      const offer = card && offersOn(card).find(({ id }) => id === offerId);
      if (!offer) return { outcome: Outcome.NO_MATCH };
      const segments = offer.journeys.flatMap((journey) => journey.segments);
      const airlines = new Set(segments.map(({ marketing }) => marketing.name));
      if (airlines.size > 1) return { outcome: Outcome.SEPARATE_TICKETS };
      const { minor: priceMinor, currency } = offer.price.total;
      const nowMs = Math.round(clock.now());
      return {
        outcome: Outcome.RESOLVED,
        url: `https://checkout.airline.example/${encodeURIComponent(offerId)}`,
        seller: [...airlines][0],
        fareTitle: offer.fare.name,
        priceMinor: BigInt(priceMinor),
        currency,
        fetchedAtMs: BigInt(nowMs),
        expiresAtMs: BigInt(nowMs + LINK_LIFE_MS),
      };
    },
  });
