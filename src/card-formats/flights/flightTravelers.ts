import {
  type Checked,
  distinctBy,
  exactly,
  flag,
  listOf,
  oneOf,
  optional,
  type ReadBy,
  readerOf,
  record,
  someOf,
  variants,
  wholeNumberIn,
} from '../checks/checks.ts';
import { cardId, epochMs, shortText } from '../checks/commonFields.ts';
import { FLIGHT_LIMITS as limits } from './flightLimits.ts';

export const TRAVELER_TEXT_FIELDS = ['givenName', 'familyName', 'bornOn', 'email', 'phone'] as const;
export const TRAVELER_FIELDS = [...TRAVELER_TEXT_FIELDS, 'gender'] as const;

/** An index into the card's `names`. */
export const traveler = wholeNumberIn(0, limits.travelers - 1);

/** Why the airline refused an earlier value. */
const refusal = variants('reason', {
  too_long: record({ maxChars: wholeNumberIn(1, limits.travelerChars.givenName) }),
  letters: record({}),
  characters: record({}),
});
export type NameRefusal = Checked<typeof refusal>;

const missingDetails = record({
  traveler,
  fields: someOf(TRAVELER_FIELDS, 1),
  refusals: optional(record({ givenName: optional(refusal), familyName: optional(refusal) })),
});

const areNamed = (entries: { traveler: number }[], names: string[]) =>
  entries.every((entry) => entry.traveler < names.length);

const readAsSent = readerOf(
  {
    kind: exactly('flight_travelers'),
    v: exactly(1),
    offerId: cardId,
    missing: distinctBy('traveler', listOf(missingDetails, 0, limits.travelers)),
    names: listOf(shortText, 1, limits.travelers),
    nameLetters: optional(oneOf(['latin', 'ascii'])),
    contactConflict: optional(
      distinctBy('field', listOf(record({ field: oneOf(['email', 'phone']) }), 1, 2)),
    ),
    prefilled: optional(distinctBy('traveler', listOf(record({ traveler }), 1, limits.travelers))),
    profileSaveOffered: flag,
    profileSaveChecked: optional(exactly(true)),
    sentAtMs: epochMs,
  },
  {
    missing: ({ missing, names, contactConflict }) =>
      areNamed(missing, names) && (missing.length > 0 || contactConflict !== undefined),
    prefilled: ({ prefilled = [], names }) => areNamed(prefilled, names),
  },
);
export type FlightTravelersCard = ReadBy<typeof readAsSent>;

export function readFlightTravelersCard(value: unknown): FlightTravelersCard | undefined {
  const card = readAsSent(value);
  if (card && !card.profileSaveOffered) delete card.profileSaveChecked;
  return card;
}
