import { isWebAddress } from '../../../../card-formats/checks/commonFields.ts';
import type { CheckoutLinkRefusal } from '../../../../contracts/coordinator/cardLookups.ts';
import { OrvoBotFlightBookingLinkOutcome as Outcome } from '../../../../proto/duzaziru/v1/card_lookups_pb.js';
import { botClient } from '../../clients/botClient.ts';
import { checkedRequests } from './checkedRequests.ts';
import { LookupService } from './lookupService.ts';

const REFUSALS: Record<number, CheckoutLinkRefusal> = {
  [Outcome.UNAVAILABLE]: 'unavailable',
  [Outcome.RATE_LIMITED]: 'rate_limited',
  [Outcome.NOT_RESOLVABLE]: 'not_resolvable',
  [Outcome.SEPARATE_TICKETS]: 'separate_tickets',
  [Outcome.NO_MATCH]: 'no_match',
};

/** What a flight card looks up after it was sent. */
export const flightActions = checkedRequests({
  async resolveAirlineCheckoutLink(request, { access }) {
    const { service, callOptions } = botClient(LookupService, { access });
    const { outcome, url, seller, ...times } = await service().resolveOrvoBotFlightBookingLink(
      request,
      callOptions,
    );
    if (outcome !== Outcome.RESOLVED) return { status: REFUSALS[outcome] ?? 'failed' };
    const [fetchedAtMs, expiresAtMs] = [Number(times.fetchedAtMs), Number(times.expiresAtMs)];
    // The user is about to pay there.
    const isSecure = isWebAddress(url) && /^https:/i.test(url);
    return isSecure && expiresAtMs > fetchedAtMs
      ? { status: 'resolved', url, seller, fetchedAtMs, expiresAtMs }
      : { status: 'failed' };
  },
});
