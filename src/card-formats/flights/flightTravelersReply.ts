import { isText } from '../../foundation/validate/bounded.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { areDistinct, exactly, flag, listOf, oneOf, optional, passes, record } from '../checks/checks.ts';
import { cardId } from '../checks/commonFields.ts';
import { FLIGHT_LIMITS as limits } from './flightLimits.ts';
import { TRAVELER_FIELDS, TRAVELER_TEXT_FIELDS, traveler } from './flightTravelers.ts';

const OPENING_TAG = '<flight_travelers_reply>';
const CLOSING_TAG = '</flight_travelers_reply>';

export const GENDERS = ['female', 'male', 'unspecified'] as const;

export type TravelerReplyEntry = { traveler: number; gender?: (typeof GENDERS)[number] } & {
  [Field in (typeof TRAVELER_TEXT_FIELDS)[number]]?: string;
};

export interface FlightTravelersReply {
  v: 1;
  offerId: string;
  travelers: TravelerReplyEntry[];
  useGivenContact?: true;
  saveToProfile?: true;
}

const replyFields = {
  v: exactly(1),
  offerId: cardId,
  travelers: listOf(record({}), 0, limits.travelers),
  useGivenContact: optional(flag),
  saveToProfile: optional(flag),
};
const reply = record(replyFields);

const hasOnly = (value: object, names: readonly string[]) =>
  Object.keys(value).every((name) => names.includes(name));

/** Undefined for an ordinary message. */
export function readFlightTravelersReply(message: string): FlightTravelersReply | undefined {
  const text = message.trim();
  if (!text.startsWith(OPENING_TAG) || !text.endsWith(CLOSING_TAG)) return undefined;
  const json = text.slice(OPENING_TAG.length, -CLOSING_TAG.length);
  if (/[\r\n]/.test(json) || json.includes(OPENING_TAG)) return undefined;
  const value = parseJsonOrUndefined(json);
  if (!passes(reply, value) || !hasOnly(value, Object.keys(replyFields))) return undefined;
  const travelers = value.travelers.map(readTravelerReplyEntry);
  if (!travelers.every((entry) => entry !== undefined)) return undefined;
  if (!areDistinct(travelers.map((entry) => entry.traveler))) return undefined;
  return {
    v: 1,
    offerId: value.offerId,
    travelers,
    ...(value.useGivenContact && { useGivenContact: true }),
    ...(value.saveToProfile && { saveToProfile: true }),
  };
}

function readTravelerReplyEntry(value: unknown): TravelerReplyEntry | undefined {
  if (!isUnknownRecord(value) || !hasOnly(value, ['traveler', ...TRAVELER_FIELDS])) return undefined;
  if (!passes(traveler, value.traveler) || !passes(optional(oneOf(GENDERS)), value.gender)) return undefined;
  const entry: TravelerReplyEntry = { traveler: value.traveler };
  for (const field of TRAVELER_TEXT_FIELDS) {
    const { [field]: given = '' } = value;
    if (!isText(given) || given.trim().length > limits.travelerChars[field]) return undefined;
    if (given.trim() !== '') entry[field] = given.trim();
  }
  return value.gender ? { ...entry, gender: value.gender } : entry;
}
