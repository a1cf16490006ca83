import type { FlightSearch } from '../../../card-formats/flights/flightSearch.ts';
import type { FlightDetailCard } from '../../../card-formats/flights/flights.ts';
import type { FlightOffer } from '../../../card-formats/flights/offer.ts';
import { formatMoneyText } from '../../../card-formats/money/moneyText.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import type { Scene, Shown } from '../showcase.ts';
import { portoOffersOf } from './flightLists.ts';
import { FARES, priceOf, flightSearchFor } from './timetable.ts';

/** The offer, priced again and held for a while, beside its more flexible fare. */
export function repricedShown(
  offer: FlightOffer,
  search: FlightSearch,
  nowMs: number,
): Shown<'flight_detail'> {
  const { alternate: _alternate, ...own } = offer;
  const held = { ...own, expiresAtMs: nowMs + 20 * MINUTE_MS };
  const { total } = held.price;
  const flex = {
    ...held,
    id: `${held.id}-flex`,
    fare: FARES.flex,
    price: priceOf(total.minor + 4500, total.currency),
  };
  return {
    lead: 'I checked with the airline, and the price holds:',
    line: `The flight still costs ${formatMoneyText(total, 'en')}`,
    card: {
      kind: 'flight_detail',
      v: 1,
      search,
      offer: held,
      reprice: 'confirmed',
      ...(held.fare.name !== FARES.flex.name && { fareOptions: [held, flex] }),
      checkedAtMs: nowMs,
    },
  };
}

export function flightDetailShown({ nowMs, variant }: Scene): Shown<'flight_detail'> {
  const [offer, cheaperOption] = portoOffersOf(nowMs);
  if (!offer || !cheaperOption) throw new Error('The timetable has too few flights');
  const confirmed = repricedShown(offer, flightSearchFor(offer.journeys, 1, nowMs), nowMs);
  const { fareOptions: _fareOptions, ...plain } = confirmed.card;
  const shown = (line: string, changes: Partial<FlightDetailCard>) => ({
    line,
    card: { ...plain, ...changes },
  });
  if (variant === 'expired' || variant === 'failed')
    return shown('The price could not be confirmed', { reprice: variant });
  if (variant === 'changed')
    return shown('The price rose from £58 to £64', {
      reprice: 'changed',
      previousTotal: priceOf(5800).total,
      cheaperOption,
    });
  if (variant !== 'handoff') return confirmed;
  return shown('Heron Air sells this fare only on its own site', {
    reprice: 'at_checkout',
    offer: { ...offer, bookability: 'handoff' },
    handoff: { url: 'https://heron-air.example.test/book', seller: 'Heron Air' },
  });
}

export function travelersShown(
  offerId: string,
  names: string[],
  nowMs: number,
  { isNameRefused = false } = {},
): Shown<'flight_travelers'> {
  return {
    lead: 'The airline needs a few details before I can book:',
    line: 'Names and contact details of those who fly',
    card: {
      kind: 'flight_travelers',
      v: 1,
      offerId,
      names,
      missing: names.map((_, traveler) => ({
        traveler,
        fields: traveler === 0 ? ['email', 'phone'] : ['givenName', 'familyName', 'bornOn', 'gender'],
        ...(isNameRefused &&
          traveler > 0 && { refusals: { familyName: { reason: 'too_long', maxChars: 6 } } }),
      })),
      prefilled: [{ traveler: 0 }],
      nameLetters: 'latin',
      profileSaveOffered: true,
      sentAtMs: nowMs,
    },
  };
}
