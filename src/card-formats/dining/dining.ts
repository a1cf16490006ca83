import {
  type Checked,
  distinctBy,
  exactly,
  flag,
  listOf,
  numberIn,
  oneOf,
  optional,
  type ReadBy,
  readerOf,
  record,
  variants,
  wholeNumberIn,
} from '../checks/checks.ts';
import {
  cardId,
  count,
  epochMs,
  localDate,
  shortText,
  timeOfDay,
  webAddress,
} from '../checks/commonFields.ts';

const DINING_LIMITS = {
  restaurants: 10,
  slots: 24,
  facts: 6,
  partySize: 50,
  minutes: 24 * 60,
} as const;

const DINING_PROVIDERS = ['yelp'] as const;
export type DiningProvider = (typeof DINING_PROVIDERS)[number];

const partySize = wholeNumberIn(1, DINING_LIMITS.partySize);
const minutes = wholeNumberIn(0, DINING_LIMITS.minutes);
const minuteRange = record({ min: minutes, max: minutes }, { max: ({ min, max }) => max >= min });

const outcome = variants('kind', {
  reserved: record({ partySize, date: localDate, time: timeOfDay, confirmationUrl: optional(webAddress) }),
  waitlisted: record({
    partySize,
    arriveByMs: optional(epochMs),
    seatedByMs: optional(epochMs),
    onMyWayMinutes: optional(minuteRange),
  }),
  card_required: record({ partySize, date: localDate, time: timeOfDay, reserveUrl: webAddress }),
});
export type DiningOutcome = Checked<typeof outcome>;

const restaurant = record({
  id: cardId,
  name: shortText,
  url: webAddress,
  photoUrl: optional(webAddress),
  address: optional(shortText),
  rating: optional(record({ value: numberIn(0, 5), count: optional(count) })),
  /** Such as the cuisine and the price range. */
  facts: optional(listOf(shortText, 0, DINING_LIMITS.facts)),
  bookable: flag,
  /** Not a real one: the provider keeps it for trying out reservations. */
  isTest: optional(flag),
  waitlist: optional(record({ state: oneOf(['open', 'closed']), waitMinutes: optional(minuteRange) })),
  slots: listOf(record({ date: localDate, time: timeOfDay }), 0, DINING_LIMITS.slots),
  outcome: optional(outcome),
});
export type Restaurant = Checked<typeof restaurant>;

/** `date` and `time` are those searched for. */
export const readDiningCard = readerOf({
  kind: exactly('dining'),
  v: exactly(1),
  provider: oneOf(DINING_PROVIDERS),
  partySize,
  date: localDate,
  time: timeOfDay,
  restaurants: distinctBy('id', listOf(restaurant, 1, DINING_LIMITS.restaurants)),
});
export type DiningCard = ReadBy<typeof readDiningCard>;
