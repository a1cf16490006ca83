import { passes } from '../../../../../card-formats/checks/checks.ts';
import { localDate } from '../../../../../card-formats/checks/commonFields.ts';
import { FLIGHT_LIMITS } from '../../../../../card-formats/flights/flightLimits.ts';
import type { NameRefusal } from '../../../../../card-formats/flights/flightTravelers.ts';
import { GENDERS } from '../../../../../card-formats/flights/flightTravelersReply.ts';
import type { Texts } from '../../../../../foundation/messages/texts.ts';
import { plainFigures } from '../../../../../foundation/plainFigures.ts';
import { isEmailAddress } from '../../../../../foundation/validate/emailAddress.ts';
import { isOneOf } from '../../../../../foundation/validate/records.ts';
import type { TravelerField } from './travelerSections.ts';
import { text } from './messages.ts';

type NameLetters = 'ascii' | 'latin';

export type FieldIssue =
  | { kind: 'required' | 'characters' | 'date' | 'future_date' | 'email' | 'phone' | 'phone_country' }
  | { kind: 'letters'; letters: NameLetters }
  | { kind: 'too_long'; maxChars: number };

export interface FieldRules {
  refusal?: NameRefusal | undefined;
  nameLetters?: NameLetters | undefined;
}

const { travelerChars } = FLIGHT_LIMITS;
/** A date input takes the "87" of an unfinished year for the year 87. */
const EARLIEST_BIRTH = '1900-01-01';
const NAME_PATTERNS = { ascii: /^[a-z -]*$/i, latin: /^[\p{Script=Latin} '-]*$/u };

export function checkTravelerField(
  field: TravelerField,
  typed: string | undefined,
  { nowMs, ...rules }: FieldRules & { nowMs: number },
): FieldIssue | undefined {
  const value = typed?.trim() ?? '';
  if (value === '') return emptyIssueOf(rules);
  if (field === 'bornOn') return checkBirthDate(value, nowMs);
  // A number copied from contacts has invisible direction marks around it.
  if (field === 'phone') return checkPhone(plainFigures(value).replace(/\p{Cf}/gu, ''));
  if (field === 'gender') return isOneOf(GENDERS, value) ? undefined : { kind: 'required' };
  if (field === 'email')
    return isEmailAddress(value) && value.length <= travelerChars.email ? undefined : { kind: 'email' };
  return checkTravelerName(value, rules);
}

function emptyIssueOf({ refusal, nameLetters = 'latin' }: FieldRules): FieldIssue {
  if (!refusal) return { kind: 'required' };
  if (refusal.reason === 'too_long') return { kind: 'too_long', maxChars: refusal.maxChars };
  return refusal.reason === 'letters' ? { kind: 'letters', letters: nameLetters } : { kind: 'characters' };
}

/** The name as it is checked, and as it is sent. */
export function normalNameOf(typed: string, nameLetters: NameLetters | undefined): string {
  const name = typed.normalize('NFKC');
  return nameLetters ? name.replace(/(?<=\p{L})\.(?=\s|$)/gu, '').replaceAll('’', "'") : name;
}

function checkTravelerName(typed: string, { refusal, nameLetters }: FieldRules): FieldIssue | undefined {
  const name = normalNameOf(typed, nameLetters);
  if (!/^[\p{L}\p{M} '-]+$/u.test(name) || !/\p{L}/u.test(name)) return { kind: 'characters' };
  if (nameLetters && !NAME_PATTERNS[nameLetters].test(name)) return { kind: 'letters', letters: nameLetters };
  const maxChars = Math.min(
    travelerChars.givenName,
    refusal?.reason === 'too_long' ? refusal.maxChars : Infinity,
  );
  return name.length > maxChars ? { kind: 'too_long', maxChars } : undefined;
}

function checkBirthDate(date: string, nowMs: number): FieldIssue | undefined {
  if (!passes(localDate, date) || date < EARLIEST_BIRTH) return { kind: 'date' };
  // With a time but no zone, the date begins at midnight where the viewer is.
  return Date.parse(`${date}T00:00`) > nowMs ? { kind: 'future_date' } : undefined;
}

function checkPhone(phone: string): FieldIssue | undefined {
  const digits = phone.replace(/\D/g, '').length;
  if (!/^\+?[\d\s()./\p{Pd}]+$/u.test(phone) || digits < 7 || digits > 15) return { kind: 'phone' };
  return phone.startsWith('+') ? undefined : { kind: 'phone_country' };
}

const ISSUE_TEXTS = {
  characters: text.characters,
  date: text.badDate,
  future_date: text.futureDate,
  email: text.badEmail,
  phone: text.badPhone,
  phone_country: text.noCountryCode,
};

export function formFieldIssueText(issue: FieldIssue, { say }: Texts): string | undefined {
  if (issue.kind === 'letters') return say(text[issue.letters]);
  if (issue.kind === 'too_long') return say(text.tooLong, { maxChars: issue.maxChars });
  return issue.kind === 'required' ? undefined : say(ISSUE_TEXTS[issue.kind]);
}
