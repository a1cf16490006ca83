import { DAY_MS } from '../../foundation/timing/durations.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import {
  type Checked,
  listOf,
  numberIn,
  oneOf,
  optional,
  passes,
  type ReadBy,
  readerOf,
  record,
  wholeNumberIn,
} from '../checks/checks.ts';
import {
  geoPoint,
  localDate,
  offerSource,
  shortText,
  timeOfDay,
  timeZone,
  webAddress,
} from '../checks/commonFields.ts';
import { type TravelMoney, travelMoney } from '../money/money.ts';
import { HOTEL_LIMITS as limits } from './hotelLimits.ts';
import { freeUntilMsOf, isScheduleFor, refundSchedule } from './refundSchedule.ts';

export const nightsOf = (dates: { checkInDate: string; checkOutDate: string }): number =>
  (Date.parse(dates.checkOutDate) - Date.parse(dates.checkInDate)) / DAY_MS;

export const stay = record(
  {
    checkInDate: localDate,
    checkOutDate: localDate,
    rooms: wholeNumberIn(1, limits.maxRooms),
    adults: wholeNumberIn(1, limits.maxAdults),
    childAges: listOf(wholeNumberIn(0, 17), 0, limits.maxChildren),
  },
  {
    checkOutDate: (dates) => nightsOf(dates) >= 1 && nightsOf(dates) <= limits.maxNights,
    adults: ({ adults, rooms }) => adults >= rooms,
  },
);
export type Stay = Checked<typeof stay>;

export const starRating = numberIn(0, 5);
export const beds = listOf(record({ type: shortText, count: wholeNumberIn(1, 9) }), 0, limits.beds);
export const board = oneOf(['room_only', 'breakfast', 'half_board', 'full_board', 'all_inclusive']);

const bookedStayFields = {
  hotel: record({
    name: shortText,
    address: optional(shortText),
    geo: optional(geoPoint),
    starRating: optional(starRating),
    photo: optional(webAddress),
    checkInAfter: optional(timeOfDay),
    checkOutBefore: optional(timeOfDay),
    timeZone: optional(timeZone),
  }),
  stay,
  roomName: shortText,
  beds,
  board,
  cancellation: refundSchedule,
  dueAtProperty: optional(travelMoney),
  source: offerSource,
};
const readShape = readerOf(bookedStayFields);

/** The stay of an order or a purchase. */
export type BookedStay = ReadBy<typeof readShape>;

/** The free-cancellation deadline follows from the steps, so the Bot may leave it out. */
function withFreeDeadline(value: unknown, total: TravelMoney | undefined): unknown {
  if (!total || !isUnknownRecord(value) || !passes(refundSchedule, value.cancellation)) return value;
  const { refunds, freeUntilMs = freeUntilMsOf(value.cancellation, total) } = value.cancellation;
  return freeUntilMs === undefined ? value : { ...value, cancellation: { refunds, freeUntilMs } };
}

/** The field that keeps a booked stay from being read. */
export function stayProblemOf(value: unknown, total?: TravelMoney): string | undefined {
  const check = record(bookedStayFields, {
    cancellation: ({ cancellation }) => isScheduleFor(total, cancellation),
  });
  const reason = check(withFreeDeadline(value, total));
  if (reason === '') return 'stay';
  return reason?.startsWith('hotel') ? reason : reason?.split(/[.[]/, 1)[0];
}

export const readBookedStay = (value: unknown, total?: TravelMoney): BookedStay | undefined =>
  stayProblemOf(value, total) === undefined ? readShape(withFreeDeadline(value, total)) : undefined;
