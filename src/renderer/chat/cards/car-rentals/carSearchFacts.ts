import type { CarSearch } from '../../../../card-formats/car-rentals/carSearch.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { type CarRentalConstraint, carRentalConstraints } from './carRentalFacts.ts';
import { text as travelText } from '../travel/messages.ts';
import { distanceText } from '../../../platform/messages/distanceText.ts';
import { joinWithDots, bidiIsolated } from '../travel/resultTexts.ts';
import type { TravelFact } from '../travel/TravelFacts.tsx';
import { carRentalTexts } from './carRentalTexts.ts';
import { text } from './messages.ts';

export function carSearchFacts(search: CarSearch, texts: Texts): TravelFact[] {
  const { say, locale } = texts;
  const { sizesOf, moneyOf, datesOf, daysOf } = carRentalTexts(texts);
  const { place, radiusKm, trip } = search;

  const constraintText = (constraint: CarRentalConstraint): string => {
    switch (constraint.kind) {
      case 'sizes':
        return sizesOf(constraint.sizes);
      case 'automatic_only':
        return say(text.automaticOnly);
      case 'max_per_day':
        return say(text.perDayCap, { perDayCap: moneyOf(constraint.cap) });
      case 'max_total':
        return say(travelText.totalCap, { totalCap: moneyOf(constraint.cap) });
      case 'free_cancellation_only':
        return say(travelText.freeCancellationOnly);
    }
  };

  const unnamed = place.airportCode ? say(text.airport, { code: place.airportCode }) : say(text.chosenPlace);
  const placeName = bidiIsolated(place.label ?? unnamed);
  const where =
    radiusKm === undefined
      ? placeName
      : say(travelText.placeWithin, { placeName, radius: distanceText(radiusKm, 'km', locale) });
  const constraints = joinWithDots(...carRentalConstraints(search).map(constraintText));
  return [
    { id: 'where', label: say(travelText.where), value: where },
    { id: 'when', label: say(travelText.when), value: joinWithDots(datesOf(trip), daysOf(trip)) },
    { id: 'who', label: say(travelText.who), value: say(text.driverAged, { age: trip.driverAge }) },
    ...(constraints ? [{ id: 'car', label: say(text.car), value: constraints }] : []),
  ];
}
