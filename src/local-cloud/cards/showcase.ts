import type { CardKind, CardOfKind } from '../../card-formats/resultCard.ts';
import { sampleCards } from '../../card-formats/samples/sampleCards.ts';
import type { PictureAddress } from '../pictures/pictures.ts';
import { flightDetailShown, travelersShown } from './flights/bookingCards.ts';
import { flightsShown } from './flights/flightLists.ts';
import { shipmentShowcase } from './shipmentShowcase.ts';
import { shoppingShowcase } from './shoppingShowcase.ts';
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

const small =
  <Kind extends CardKind>(kind: Kind, line: string) =>
  () => ({ line, card: sampleCards[kind] });

const { dining, hotels, hotel_detail, car_rentals } = sampleCards;

/** What `card <kind>` sends. */
export const showcase: { [Kind in Exclude<CardKind, 'purchase'>]: (scene: Scene) => Shown<Kind> } = {
  flights: flightsShown,
  flight_detail: flightDetailShown,
  flight_travelers: ({ nowMs }) => travelersShown(`offer-${nowMs}`, 2, nowMs),

  hotels: ({ picture }) => ({
    line: 'Casa do Largo, €120 a night',
    card: {
      ...hotels,
      hotels: hotels.hotels.map((each) => ({ ...each, photos: [picture('hotel', each.name)] })),
    },
  }),
  hotel_detail: ({ picture }) => ({
    line: 'A double room at Casa do Largo, €240 with breakfast',
    card: { ...hotel_detail, hotel: { ...hotel_detail.hotel, photos: [picture('room', 'double')] } },
  }),
  car_rentals: ({ picture }) => ({
    line: 'A compact car from Tejo Cars, €70',
    card: {
      ...car_rentals,
      rentals: car_rentals.rentals.map((each) => ({
        ...each,
        vehicle: { ...each.vehicle, photo: picture('car', each.id) },
      })),
    },
  }),
  car_rental_detail: small('car_rental_detail', 'A compact car from Tejo Cars; a child seat costs €8 a day'),
  car_rental_locations: small('car_rental_locations', 'Tejo Cars has a counter at the airport'),
  car_rental_location: small('car_rental_location', 'Tejo Cars, airport'),
  places: shownPlaces,
  dining: ({ picture }) => ({
    line: 'Tasca Azul has a table for 2 at 19:45',
    card: {
      ...dining,
      restaurants: dining.restaurants.map((each) => ({ ...each, photoUrl: picture('dish', each.name) })),
    },
  }),

  shopping: shoppingShowcase,
  shipment: shipmentShowcase,
  weather: weatherShowcase,
  zell: zellShowcase,
};
