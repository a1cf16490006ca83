import type { CarRentalLocation } from '../../../../card-formats/car-rentals/carRentalLocations.ts';
import type { CarRental } from '../../../../card-formats/car-rentals/carRentals.ts';
import type { CarSearch, CarTrip } from '../../../../card-formats/car-rentals/carSearch.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { requestTag, requestText } from '../actions/requestText.ts';
import { carRentalTexts } from './carRentalTexts.ts';
import { text } from './messages.ts';

/** The prompt, and what stands for it in the conversation. */
type Request = [prompt: string, displayText: string];

const tripText = ({ pickUpAt, dropOffAt }: CarTrip) => `${pickUpAt} to ${dropOffAt}`;

const carRentalDetailRequestTag = (words: string, { rentalRef }: { rentalRef: string }): string =>
  `${words}\n\n${requestTag('car_rental_detail_request', { v: 1, rentalRef })}`;

export function rentalDetailRequest(
  { id, vehicle, company }: CarRental,
  trip: CarTrip,
  texts: Texts,
): Request {
  const car = `${requestText(vehicle.model ?? `${vehicle.size} car`)} from ${requestText(company.name)}`;
  return [
    carRentalDetailRequestTag(`Show extras and the full price for the ${car}, ${tripText(trip)}.`, {
      rentalRef: id,
    }),
    texts.say(text.askDetail, { name: requestText(carRentalTexts(texts).nameOf(vehicle)) }),
  ];
}

export function rentalsRefreshRequest({ place, trip }: CarSearch, { say }: Texts): Request {
  const where = place.label ?? place.airportCode ?? `${place.geo.latitude},${place.geo.longitude}`;
  return [`Refresh these rental car prices: ${requestText(where)}, ${tripText(trip)}.`, say(text.askRefresh)];
}

export function counterRequest(counter: CarRentalLocation, { say }: Texts): Request {
  const name = requestText(counter.name);
  const tag = requestTag('car_rental_location_request', { v: 1, locationRef: counter.id });
  return [`Check the hours and phone of ${name}.\n\n${tag}`, say(text.askCounter, { name })];
}
