import { carRentalSearchKey } from '../../../card-formats/car-rentals/carRentalSearchKey.ts';
import { isOfferWithId, offersOn } from '../../../card-formats/flights/offersOn.ts';
import type { CardKind } from '../../../card-formats/resultCard.ts';
import { diningCardHeight } from '../plane/estimates/cards/diningHeight.ts';
import {
  flightDetailHeight,
  flightsCardHeight,
  flightTravelersHeight,
} from '../plane/estimates/cards/flightHeights.ts';
import { shipmentCardHeight } from '../plane/estimates/cards/shipmentHeight.ts';
import { shoppingCardHeight } from '../plane/estimates/cards/shoppingHeight.ts';
import {
  carRentalDetailHeight,
  carRentalLocationHeight,
  carRentalLocationsHeight,
  carRentalsHeight,
  hotelDetailHeight,
  hotelsCardHeight,
} from '../plane/estimates/cards/travelHeights.ts';
import { weatherCardHeight } from '../plane/estimates/cards/weatherHeight.ts';
import { zellCardHeight } from '../plane/estimates/cards/zellHeight.ts';
import { placesCardHeight } from '../plane/estimates/cards/placesHeight.ts';
import type { CardKindParts } from './cardKind.ts';
import { rentalTripKey } from './car-rentals/carRentalFacts.ts';
import { flightSearchKeyOf } from './flights/flightFacts.ts';
import { hotelSearchKey, hotelStayKey } from './hotels/hotelFacts.ts';
import { shipmentSubjectOf } from './shipment/shipmentFacts.ts';

/** One line for each kind that is drawn. A message with any other kind shows its prose; purchases become receipts. */
const cardKinds: { [Kind in CardKind]?: CardKindParts<Kind> } = {
  places: { view: () => import('./places/PlacesCard.tsx'), height: placesCardHeight },
  flights: {
    view: () => import('./flights/FlightsCard.tsx'),
    height: flightsCardHeight,
    subject: flightSearchKeyOf,
  },
  flight_detail: {
    view: () => import('./flights/FlightDetailCard.tsx'),
    height: flightDetailHeight,
    subject: ({ offer }) => offer.id,
  },
  flight_travelers: {
    view: () => import('./flights/travelers/FlightTravelersCard.tsx'),
    height: flightTravelersHeight,
    follows: ({ offerId }, earlier) =>
      earlier.kind === 'flight_detail' && offersOn(earlier).some(isOfferWithId(offerId)),
  },
  hotels: {
    view: () => import('./hotels/HotelsCard.tsx'),
    height: hotelsCardHeight,
    subject: hotelSearchKey,
  },
  hotel_detail: {
    view: () => import('./hotels/HotelDetailCard.tsx'),
    height: hotelDetailHeight,
    subject: hotelStayKey,
  },
  car_rentals: {
    view: () => import('./car-rentals/CarRentalsCard.tsx'),
    height: carRentalsHeight,
    subject: ({ search }) => carRentalSearchKey(search),
  },
  car_rental_detail: {
    view: () => import('./car-rentals/CarRentalDetailCard.tsx'),
    height: carRentalDetailHeight,
    subject: rentalTripKey,
  },
  car_rental_locations: {
    view: () => import('./car-rentals/CarRentalLocationsCard.tsx'),
    height: carRentalLocationsHeight,
  },
  car_rental_location: {
    view: () => import('./car-rentals/CarRentalLocationCard.tsx'),
    height: carRentalLocationHeight,
  },
  dining: { view: () => import('./dining/DiningCard.tsx'), height: diningCardHeight },
  shopping: { view: () => import('./shopping/ShoppingCard.tsx'), height: shoppingCardHeight },
  shipment: {
    view: () => import('./shipment/ShipmentCard.tsx'),
    height: shipmentCardHeight,
    subject: shipmentSubjectOf,
  },
  weather: { view: () => import('./weather/WeatherCard.tsx'), height: weatherCardHeight },
  zell: { view: () => import('./zell/ZellCard.tsx'), height: zellCardHeight },
};

export const partsOfKind = <Kind extends CardKind>(kind: Kind): CardKindParts<Kind> | undefined =>
  cardKinds[kind];
