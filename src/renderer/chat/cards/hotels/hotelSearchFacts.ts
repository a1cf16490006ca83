import type { HotelsCard } from '../../../../card-formats/hotels/hotels.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { type HotelConstraint, hotelConstraints } from './hotelFacts.ts';
import { text as travelText } from '../travel/messages.ts';
import { distanceText } from '../../../platform/messages/distanceText.ts';
import { joinWithDots, bidiIsolated, priceText } from '../travel/resultTexts.ts';
import type { TravelFact } from '../travel/TravelFacts.tsx';
import { text } from './messages.ts';
import { staySummary } from './staySummary.ts';

function constraintText(constraint: HotelConstraint, { say, locale }: Texts): string {
  switch (constraint.kind) {
    case 'max-per-night':
      return say(text.perNightCap, { perNightCap: priceText(constraint.money, locale) });
    case 'max-total':
      return say(travelText.totalCap, { totalCap: priceText(constraint.money, locale) });
    case 'free-cancellation':
      return say(travelText.freeCancellationOnly);
  }
}

export function hotelSearchFacts(search: HotelsCard['search'], texts: Texts): TravelFact[] {
  const { say, locale } = texts;
  const { dates, nights, guests } = staySummary(search.stay, texts);
  const where = {
    placeName: bidiIsolated(search.place.label),
    radius: distanceText(search.radiusKm, 'km', locale),
  };
  const constraints = joinWithDots(...hotelConstraints(search).map((each) => constraintText(each, texts)));
  return [
    { id: 'where', label: say(travelText.where), value: say(travelText.placeWithin, where) },
    { id: 'when', label: say(travelText.when), value: joinWithDots(dates, nights) },
    { id: 'who', label: say(travelText.who), value: guests },
    ...(constraints ? [{ id: 'hotel', label: say(text.hotel), value: constraints }] : []),
  ];
}
