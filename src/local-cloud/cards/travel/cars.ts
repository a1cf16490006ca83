import type { CarRentalLocation } from '../../../card-formats/car-rentals/carRentalLocations.ts';
import type { CarExtra, CarRental } from '../../../card-formats/car-rentals/carRentals.ts';
import { dateIn } from '../flights/timetable.ts';
import type { Scene, Shown } from '../showcase.ts';
import { freeCancellationUntil, LONGEST_NAME, moneyIn, priceTimesIn } from './prices.ts';

const DAYS = 3;
const AIRPORT = { latitude: 41.2421, longitude: -8.6786 };

const CARS = [
  ['Pico 3', 'mini', 'car', 4, 'manual', 'Douro Drive', 24],
  ['Aster S', 'compact', 'car', 5, 'automatic', 'Tejo Cars', 35],
  ['Norda Tour', 'midsize', 'wagon', 5, 'automatic', 'Atlantic Rent', 46],
  ['Vela X', 'standard', 'suv', 5, 'automatic', 'Tejo Cars', 58],
  ['Corvo 7', 'fullsize', 'van', 7, 'manual', 'Douro Drive', 72],
  ['Brisa GT', 'premium', 'convertible', 4, 'automatic', 'Atlantic Rent', 94],
] as const;

const EXTRAS = [
  ['full_cover', 'protection', 'Full cover, no excess', 14, 'day', 'booking', 1],
  ['child_seat', 'equipment', 'Child seat', 8, 'day', 'booking', 3],
  ['second_driver', 'driver', 'Second driver', 20, 'rental', 'counter', 2],
  ['toll_tag', 'equipment', 'Toll tag', 2.5, 'day', 'counter', 1],
  ['full_tank', 'fuel', 'Return it empty', 65, 'rental', 'booking', 1],
] as const;

const COUNTERS = [
  ['Tejo Cars, airport', 'Arrivals hall, level 0', 4.5],
  ['Douro Drive', 'Avenida do Aeroporto 322', 4.2],
  ['Atlantic Rent', 'Rua da Estrada 215', 4.7],
  ['Minho Motors', 'Rua de Pedras Rubras 48', 4.0],
  ['Ribeira Wheels', 'Avenida do Aeroporto 510', 4.4],
] as const;

const WEEK = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'];

const tripIn = ({ nowMs }: Scene) => ({
  pickUpAt: `${dateIn(21, nowMs)}T10:30`,
  dropOffAt: `${dateIn(21 + DAYS, nowMs)}T10:00`,
  driverAge: 35,
});

const searchIn = (scene: Scene, found: number) => ({
  place: { geo: AIRPORT, airportCode: 'OPO', label: 'Porto Airport' },
  trip: tripIn(scene),
  found,
  searchedAtMs: priceTimesIn(scene).checkedAtMs,
});

const idOf = (index: number) => `rental-${index + 1}`;

function rentalOf(car: (typeof CARS)[number], scene: Scene): CarRental {
  const isOdd = scene.variant === 'odd';
  const [model, size, body, seats, transmission, company, daily] = car;
  const index = CARS.indexOf(car);
  const total = moneyIn(scene, daily * DAYS);
  return {
    id: idOf(index),
    vehicle: {
      size,
      body,
      transmission,
      orSimilar: true,
      fuel: 'petrol',
      ...(isOdd
        ? { model: LONGEST_NAME }
        : { model, seats, bags: seats - 2, photo: scene.picture('car', model) }),
    },
    price: {
      total,
      perDay: moneyIn(scene, daily),
      ...(isOdd && { dueAtCounter: { minor: 1250, currency: 'KWD' } }),
    },
    company: { name: isOdd ? LONGEST_NAME : company },
    pickUp: { kind: 'terminal', address: 'Arrivals hall, level 0' },
    payment: 'pay_now',
    mileage:
      index % 2 === 1 ? { kind: 'unlimited' } : { kind: 'limited', distance: 300, unit: 'km', per: 'day' },
    cancellation: freeCancellationUntil(dateIn(19, scene.nowMs), total),
    source: { provider: 'agency' },
  };
}

/** The variants are `stale` and `odd`. */
export const rentalsShown = (scene: Scene): Shown<'car_rentals'> => ({
  lead: 'All of these wait at the airport. The **Aster S** is the cheapest automatic.',
  line: 'An Aster S from Tejo Cars, €105 for three days, and five more',
  card: {
    kind: 'car_rentals',
    v: 1,
    search: { ...searchIn(scene, 31), freeCancellationOnly: true },
    rentals: CARS.map((car) => rentalOf(car, scene)),
    goodUntilMs: priceTimesIn(scene).goodUntilMs,
  },
});

/** The variants are `stale` and `odd`. */
export function rentalDetailShown(scene: Scene, rentalId?: string): Shown<'car_rental_detail'> {
  const rental = rentalOf(CARS.find((_, index) => idOf(index) === rentalId) ?? CARS[1], scene);
  const extras = EXTRAS.map(
    ([kind, category, label, price, per, payAt, maxQuantity]): CarExtra => ({
      id: kind,
      kind,
      category,
      payAt,
      maxQuantity,
      label: scene.variant === 'odd' ? LONGEST_NAME : label,
      charge: { amount: moneyIn(scene, price), per },
    }),
  );
  const included = [
    { kind: 'damage_waiver', label: 'Damage waiver' },
    { kind: 'breakdown', label: 'Breakdown help' },
  ];
  return {
    lead: 'Here is the full price, and what you can add:',
    line: `A ${rental.vehicle.size} car from ${rental.company.name}; a child seat costs €8 a day`,
    card: {
      kind: 'car_rental_detail',
      v: 1,
      trip: tripIn(scene),
      rental: { ...rental, included, conditions: ['Bring a credit card in the driver’s name.'] },
      extras,
      ...priceTimesIn(scene),
    },
  };
}

const countersIn = ({ variant }: Scene): CarRentalLocation[] =>
  COUNTERS.map(([name, address, rating], index) => {
    const id = `counter-${index + 1}`;
    const needed = { id, location: { ...AIRPORT, latitude: AIRPORT.latitude - index / 200 }, photos: [] };
    if (variant === 'odd') return { ...needed, name: LONGEST_NAME.slice(0, 120) };
    return {
      ...needed,
      name,
      address,
      rating,
      phone: `+351 220 000 10${index}`,
      openingHours: { weekdayDescriptions: WEEK.map((day) => `${day}: 6:00 AM – 11:30 PM`) },
      mapsUrl: `https://maps.example/${id}`,
      websiteUrl: `https://cars.example/${id}`,
    };
  });

export const countersShown = (scene: Scene): Shown<'car_rental_locations'> => ({
  lead: 'Five companies have a counter at or near the airport:',
  line: 'Tejo Cars, Douro Drive, Atlantic Rent and two more',
  card: {
    kind: 'car_rental_locations',
    v: 1,
    provider: 'google',
    search: searchIn(scene, COUNTERS.length),
    locations: countersIn(scene),
    goodUntilMs: priceTimesIn(scene).goodUntilMs,
  },
});

export function counterShown(scene: Scene, counterId?: string): Shown<'car_rental_location'> {
  const counters = countersIn(scene);
  const location = counters.find(({ id }) => id === counterId) ?? counters[0]!;
  return {
    lead: 'They are open when you land, and when you leave.',
    line: `${location.name} is open every day from 6:00 to 23:30`,
    card: {
      kind: 'car_rental_location',
      v: 1,
      provider: 'google',
      trip: tripIn(scene),
      location,
      ...priceTimesIn(scene),
    },
  };
}
