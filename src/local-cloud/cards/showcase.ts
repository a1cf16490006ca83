import type { CardKind, CardOfKind } from '../../card-formats/resultCard.ts';
import type { PictureAddress } from '../pictures/pictures.ts';
import { flightDetailShown, travelersShown } from './flights/bookingCards.ts';
import { flightsShown } from './flights/flightLists.ts';
import { shipmentShowcase } from './shipmentShowcase.ts';
import { shoppingShowcase } from './shoppingShowcase.ts';
import { counterShown, countersShown, rentalDetailShown, rentalsShown } from './travel/cars.ts';
import { diningShown } from './travel/dining.ts';
import { hotelDetailShown, hotelsShown } from './travel/hotels.ts';
import { weatherShowcase } from './weatherShowcase.ts';
import { zellShowcase } from './zellShowcase.ts';
import { shownPlaces } from '../places/placesCard.ts';

export interface Scene {
  picture: PictureAddress;
  nowMs: number;
  /** What follows the kind in the prompt, for a kind with several faces. */
  variant: string;
}

/** A message with a card. */
export interface Shown<Kind extends CardKind> {
  lead?: string;
  /** What the card says, for where it isn't drawn. */
  line: string;
  card: CardOfKind<Kind>;
}

/** What `card <kind>` sends. */
export const showcase: { [Kind in Exclude<CardKind, 'purchase'>]: (scene: Scene) => Shown<Kind> } = {
  flights: flightsShown,
  flight_detail: flightDetailShown,
  flight_travelers: ({ nowMs, variant }) =>
    travelersShown(`offer-${nowMs}`, ['Ada Lovelace', 'Rhys Howell'], nowMs, {
      isNameRefused: variant === 'refused',
    }),

  hotels: hotelsShown,
  hotel_detail: hotelDetailShown,
  car_rentals: rentalsShown,
  car_rental_detail: rentalDetailShown,
  car_rental_locations: countersShown,
  car_rental_location: counterShown,
  places: shownPlaces,
  dining: diningShown,

  shopping: shoppingShowcase,
  shipment: shipmentShowcase,
  weather: weatherShowcase,
  zell: zellShowcase,
};
