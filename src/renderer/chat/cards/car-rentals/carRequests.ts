import type { CarRentalLocation } from '../../../../card-formats/car-rentals/carRentalLocations.ts';
import type { CarRental, CarRentalDetailCard } from '../../../../card-formats/car-rentals/carRentals.ts';
import type { CarSearch, CarTrip } from '../../../../card-formats/car-rentals/carSearch.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { requestTag, cleanRequestText } from '../actions/requestText.ts';
import type { ExtraPicks } from './carRentalFacts.ts';
import { carRentalTexts } from './carRentalTexts.ts';
import { text } from './messages.ts';

/** The prompt, and what stands for it in the conversation. */
type Request = [prompt: string, displayText: string];

const tripText = ({ pickUpAt, dropOffAt }: CarTrip) => `${pickUpAt} to ${dropOffAt}`;

const rentalText = ({ vehicle, company }: CarRental, trip: CarTrip) =>
  `${cleanRequestText(vehicle.model ?? `${vehicle.size} car`)} from ${cleanRequestText(company.name)}, ${tripText(trip)}`;

const carRentalDetailRequestTag = (words: string, { rentalRef }: { rentalRef: string }): string =>
  `${words}\n\n${requestTag('car_rental_detail_request', { v: 1, rentalRef })}`;

export const rentalDetailRequest = (rental: CarRental, trip: CarTrip, texts: Texts): Request => [
  carRentalDetailRequestTag(`Show extras and the full price for the ${rentalText(rental, trip)}.`, {
    rentalRef: rental.id,
  }),
  texts.say(text.askDetail, { name: cleanRequestText(carRentalTexts(texts).nameOf(rental.vehicle)) }),
];

/** Tells the Bot what is picked on the card. Null while nothing is. */
export function extrasRequest(
  { rental, trip, extras }: CarRentalDetailCard,
  picks: ExtraPicks,
): string | null {
  const picked = extras.flatMap(({ id, label }) => {
    const quantity = picks.get(id) ?? 0;
    return quantity > 0 ? `${quantity} × ${cleanRequestText(label)}` : [];
  });
  return picked.length > 0
    ? `Add these extras to the ${rentalText(rental, trip)}: ${picked.join(', ')}.`
    : null;
}

export function rentalsRefreshRequest({ place, trip }: CarSearch, { say }: Texts): Request {
  const where = place.label ?? place.airportCode ?? `${place.geo.latitude},${place.geo.longitude}`;
  return [
    `Refresh these rental car prices: ${cleanRequestText(where)}, ${tripText(trip)}.`,
    say(text.askRefresh),
  ];
}

export function counterRequest(counter: CarRentalLocation, { say }: Texts): Request {
  const name = cleanRequestText(counter.name);
  const tag = requestTag('car_rental_location_request', { v: 1, locationRef: counter.id });
  return [`Check the hours and phone of ${name}.\n\n${tag}`, say(text.askCounter, { name })];
}
