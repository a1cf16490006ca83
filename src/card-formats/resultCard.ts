import type { CarRentalLocationCard, CarRentalLocationsCard } from './car-rentals/carRentalLocations.ts';
import type { CarRentalDetailCard, CarRentalsCard } from './car-rentals/carRentals.ts';
import type { DiningCard } from './dining/dining.ts';
import type { FlightDetailCard, FlightsCard } from './flights/flights.ts';
import type { FlightTravelersCard } from './flights/flightTravelers.ts';
import type { HotelDetailCard, HotelsCard } from './hotels/hotels.ts';
import type { PurchaseCard } from './orders/purchase.ts';
import type { PlacesCard } from './places/places.ts';
import type { ShipmentCard } from './shipments/shipment.ts';
import type { ShoppingCard } from './shopping/shopping.ts';
import type { WeatherCard } from './weather/weather.ts';
import type { ZellCard } from './zell/zell.ts';

/** What a Bot found or did, as the reader of its kind gives it. */
export type ResultCard =
  | FlightsCard
  | FlightDetailCard
  | FlightTravelersCard
  | HotelsCard
  | HotelDetailCard
  | CarRentalsCard
  | CarRentalDetailCard
  | CarRentalLocationsCard
  | CarRentalLocationCard
  | DiningCard
  | ShoppingCard
  | ShipmentCard
  | PurchaseCard
  | WeatherCard
  | PlacesCard
  | ZellCard;

export type CardKind = ResultCard['kind'];

export type CardOfKind<Kind extends CardKind> = Extract<ResultCard, { kind: Kind }>;
