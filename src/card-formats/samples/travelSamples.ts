import type { FlightSearch } from '../flights/flightSearch.ts';
import type { FlightOffer } from '../flights/offer.ts';
import type { CardKind, CardOfKind } from '../resultCard.ts';

export type SampleCards<Kinds extends CardKind> = { [Kind in Kinds]: CardOfKind<Kind> };

export const SAMPLE_TIME_MS = Date.UTC(2027, 2, 1, 9);
const goodUntilMs = SAMPLE_TIME_MS + 30 * 60_000;
const euros = (minor: number) => ({ minor, currency: 'EUR' });
const lisbon = { latitude: 38.72, longitude: -9.14 };

const leg = {
  origin: { iata: 'AMS', timeZone: 'Europe/Amsterdam' },
  destination: { iata: 'LIS', timeZone: 'Europe/Lisbon' },
  departLocal: '2027-04-12T08:05',
  arriveLocal: '2027-04-12T10:05',
  durationMin: 180,
};

const flightSearch: FlightSearch = {
  journeys: [{ origin: 'AMS', destination: 'LIS', date: '2027-04-12' }],
  searchedAirports: [{ origin: ['AMS'], destination: ['LIS'] }],
  passengers: { adults: 1, children: 0, infantsOnLap: 0 },
  cabin: 'economy',
  searchedAtMs: SAMPLE_TIME_MS,
  sources: ['airline', 'agency'],
};

const offer: FlightOffer = {
  id: 'offer-1',
  journeys: [
    {
      segments: [
        { marketing: { iata: 'ZZ', name: 'Heron Air' }, flightNumber: '412', ...leg, cabin: 'economy' },
      ],
      ...leg,
      layovers: [],
      stops: 0,
    },
  ],
  fare: {
    cabin: 'economy',
    flexibility: { refund: 'not_allowed', change: 'fee' },
    bags: [{ passengerType: 'adult', carryOn: 1, checked: 'unknown' }],
  },
  price: { total: euros(14_900), perPassenger: [{ type: 'adult', count: 1, perPerson: euros(14_900) }] },
  provenance: { source: 'airline' },
  priceCheck: { verdict: 'matched', otherSource: 'agency', checkedAtMs: SAMPLE_TIME_MS },
  bookability: 'bookable',
  labels: ['best'],
};

const stay = { checkInDate: '2027-04-12', checkOutDate: '2027-04-14', rooms: 1, adults: 2, childAges: [] };
const roomPrice = { total: euros(24_000), perNight: euros(12_000) };
const source = { provider: 'agency' };
const hotel = {
  id: 'hotel-1',
  name: 'Casa do Largo',
  photos: [],
  amenities: ['Wi-Fi'],
  cheapest: roomPrice,
  source,
};
const freeUntilMs = Date.UTC(2027, 3, 10);
const cancellation = { refunds: [{ beforeMs: freeUntilMs, refund: euros(24_000) }], freeUntilMs };

const trip = { pickUpAt: '2027-04-12T11:00', dropOffAt: '2027-04-14T11:00', driverAge: 35 };
const carSearch = {
  place: { geo: lisbon, airportCode: 'LIS' },
  trip,
  found: 1,
  searchedAtMs: SAMPLE_TIME_MS,
};
const rental: CardOfKind<'car_rentals'>['rentals'][number] = {
  vehicle: {
    size: 'compact',
    body: 'car',
    orSimilar: true,
    seats: 5,
    transmission: 'manual',
    fuel: 'petrol',
  },
  price: { total: euros(7000), perDay: euros(3500) },
  id: 'rental-1',
  company: { name: 'Tejo Cars' },
  pickUp: { kind: 'terminal' },
  payment: 'pay_now',
  mileage: { kind: 'unlimited' },
  cancellation: { refunds: [] },
  source,
};
const counter = { id: 'counter-1', name: 'Tejo Cars, airport', location: lisbon, photos: [] };
const checked = { checkedAtMs: SAMPLE_TIME_MS, goodUntilMs };

export const travelSamples: SampleCards<
  Extract<CardKind, `flight${string}` | `hotel${string}` | `car_${string}`>
> = {
  flights: {
    kind: 'flights',
    v: 1,
    search: flightSearch,
    offers: [offer],
    groups: [{ ref: 'exact', kind: 'exact', offerIds: [offer.id], search: flightSearch, changes: {} }],
  },
  flight_detail: {
    kind: 'flight_detail',
    v: 1,
    search: flightSearch,
    offer,
    reprice: 'confirmed',
    checkedAtMs: SAMPLE_TIME_MS,
  },
  flight_travelers: {
    kind: 'flight_travelers',
    v: 1,
    offerId: offer.id,
    missing: [{ traveler: 0, fields: ['bornOn'] }],
    names: ['Robin Vale'],
    profileSaveOffered: false,
    sentAtMs: SAMPLE_TIME_MS,
  },
  hotels: {
    kind: 'hotels',
    v: 1,
    search: { place: { label: 'Lisbon' }, radiusKm: 5, stay, found: 1, searchedAtMs: SAMPLE_TIME_MS },
    hotels: [hotel],
    goodUntilMs,
  },
  hotel_detail: {
    kind: 'hotel_detail',
    v: 1,
    stay,
    hotel,
    rooms: [
      {
        name: 'Double room',
        rates: [
          {
            id: 'rate-1',
            price: roomPrice,
            board: 'breakfast',
            payment: 'pay_now',
            cardPayable: true,
            cancellation,
            conditions: [],
          },
        ],
      },
    ],
    ...checked,
  },
  car_rentals: { kind: 'car_rentals', v: 1, search: carSearch, rentals: [rental], goodUntilMs },
  car_rental_detail: {
    kind: 'car_rental_detail',
    v: 1,
    trip,
    rental: { ...rental, included: [], conditions: [] },
    extras: [
      {
        charge: { amount: euros(800), per: 'day' },
        id: 'extra-1',
        category: 'equipment',
        kind: 'child_seat',
        label: 'Child seat',
        payAt: 'booking',
        maxQuantity: 2,
      },
    ],
    ...checked,
  },
  car_rental_locations: {
    kind: 'car_rental_locations',
    v: 1,
    provider: 'google',
    search: carSearch,
    locations: [counter],
    goodUntilMs,
  },
  car_rental_location: {
    kind: 'car_rental_location',
    v: 1,
    provider: 'google',
    trip,
    location: counter,
    ...checked,
  },
};
