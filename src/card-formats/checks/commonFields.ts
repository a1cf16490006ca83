import { isTextUpTo } from '../../foundation/validate/bounded.ts';
import { isTimeZone } from '../../foundation/validate/timeZone.ts';
import { matching, numberIn, record, satisfying, where, wholeNumberIn, wordsUpTo } from './checks.ts';

export const MAX_WEB_ADDRESS_CHARS = 2048;
const LATEST_DATE_MS = 8.64e15;

export const cardId = matching(/^\S+$/);
export const shortText = wordsUpTo(200);
export const longText = wordsUpTo(2000);
export const count = wholeNumberIn(0);

/** Within what a date formatter takes. */
export const epochMs = wholeNumberIn(0, LATEST_DATE_MS);

/** Absolute, and without credentials, which can pass for the host. */
export function isWebAddress(value: unknown): value is string {
  if (!isTextUpTo(value, MAX_WEB_ADDRESS_CHARS) || !/^https?:\/\/[^\s\p{Cc}]+$/iu.test(value)) return false;
  const url = URL.parse(value);
  return url !== null && url.username === '' && url.password === '';
}
export const webAddress = satisfying(isWebAddress);

/** Can stand in angle brackets as the target of a markdown link without ending it. */
export const isCardLink = (value: unknown): value is string => isWebAddress(value) && !/[<>\\]/.test(value);

/** The parser rolls 30 February over into March, so the date is written back and compared. */
export const localDate = where(
  matching(/^\d{4}-\d\d-\d\d$/),
  (date) => !Number.isNaN(Date.parse(date)) && new Date(date).toISOString().startsWith(date),
);
export const timeOfDay = matching(/^(?:[01]\d|2[0-3]):[0-5]\d$/);
export const localDateTime = where(
  matching(/^.{10}T(?:[01]\d|2[0-3]):[0-5]\d$/),
  (text) => localDate(text.slice(0, 10)) === undefined,
);

// Asking the platform builds a formatter, and a card of flights names the same few zones hundreds of times.
const knownZones = new Set<string>();
export const timeZone = where(matching(/^[\w+/-]+$/), (zone) => {
  const name = zone.toLowerCase();
  if (!knownZones.has(name) && isTimeZone(zone)) knownZones.add(name);
  return knownZones.has(name);
});

export const geoPoint = record({ latitude: numberIn(-90, 90), longitude: numberIn(-180, 180) });
export const airportCode = matching(/^[A-Z]{3}$/);
export const airlineCode = matching(/^[A-Z\d]{2}$/);

/** Where an offer was found. */
export const offerSource = record({ provider: cardId });

/** A button under a card, and what it sends to the Bot. */
export const followUp = record({ label: wordsUpTo(60), prompt: wordsUpTo(500) });

/** A card may not promise its prices for longer than an offer on it holds. */
export const holdsUntil = ({ expiresAtMs }: { expiresAtMs?: number }, goodUntilMs: number): boolean =>
  expiresAtMs === undefined || expiresAtMs >= goodUntilMs;
