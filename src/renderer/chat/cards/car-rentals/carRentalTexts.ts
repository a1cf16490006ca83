import type { CarRental } from '../../../../card-formats/car-rentals/carRentals.ts';
import { type CarTrip, rentalDaysOf } from '../../../../card-formats/car-rentals/carSearch.ts';
import type { TravelMoney } from '../../../../card-formats/money/money.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { dateRangeText } from '../../../platform/messages/dateTexts.ts';
import { distanceText } from '../../../platform/messages/distanceText.ts';
import { joinWithDots, bidiIsolated, priceText } from '../travel/resultTexts.ts';
import { bodyText, sizeText, text } from './messages.ts';

type Vehicle = CarRental['vehicle'];

export type CarRentalTexts = ReturnType<typeof carRentalTexts>;

export function carRentalTexts({ say, locale }: Texts) {
  const moneyOf = (money: TravelMoney) => priceText(money, locale);
  const sizeOf = (size: Vehicle['size']) => say(sizeText[size]);
  const classOf = ({ size, body }: Vehicle) =>
    body === 'car' || body === 'other'
      ? sizeOf(size)
      : say(text.sizeAndBody, { size: sizeOf(size), body: say(bodyText[body]) });
  return {
    moneyOf,
    classOf,
    sizesOf: (sizes: readonly Vehicle['size'][]) =>
      new Intl.ListFormat(locale, { type: 'disjunction' }).format(sizes.map(sizeOf)),
    nameOf(vehicle: Vehicle): string {
      const { model, orSimilar } = vehicle;
      if (!model) return classOf(vehicle);
      return orSimilar ? say(text.orSimilar, { model: bidiIsolated(model) }) : model;
    },
    /** The counter's local times: read and written as UTC, so that no time zone shifts them. */
    datesOf: ({ pickUpAt, dropOffAt }: CarTrip) =>
      dateRangeText(Date.parse(`${pickUpAt}Z`), Date.parse(`${dropOffAt}Z`), 'dayAndTime', locale, 'UTC'),
    daysOf: (trip: CarTrip) => say(text.days, { days: rentalDaysOf(trip) }),
    featuresOf: ({ seats, transmission }: Vehicle) =>
      joinWithDots(
        seats !== undefined && say(text.seats, { seats }),
        transmission !== 'unknown' && say(text[transmission]),
      ),
    dueAtCounterOf: (amount: TravelMoney) => say(text.dueAtCounter, { amount: moneyOf(amount) }),
    mileageOf({ mileage }: CarRental): string {
      if (mileage.kind !== 'limited')
        return say(mileage.kind === 'unlimited' ? text.unlimited : text.notStated);
      const distance = distanceText(mileage.distance, mileage.unit, locale);
      return say(mileage.per === 'day' ? text.distancePerDay : text.distancePerRental, { distance });
    },
  };
}
