import type { FormValues } from '../../../../card-formats/forms/userForm.ts';
import { plainFigures } from '../../../../foundation/plainFigures.ts';
import {
  brandOf,
  CARD_NUMBER_MAX_DIGITS,
  formatExpiry,
  parseExpiry,
} from '../../../../foundation/model/payments/paymentCard.ts';

export const digitsOf = (text: string): string => plainFigures(text).replace(/\D/g, '');

export const cardNumberDigitsOf = (text: string): string => digitsOf(text).slice(0, CARD_NUMBER_MAX_DIGITS);

/** In the groups that are printed on the card. */
export function groupedCardNumber(digits: string): string {
  const groups = brandOf(digits)?.brand === 'amex' ? /^(\d{1,4})(\d{1,6})?(\d+)?$/ : /\d{1,4}/g;
  const parts = groups.global ? (digits.match(groups) ?? []) : (groups.exec(digits)?.slice(1) ?? []);
  return parts.filter(Boolean).join(' ');
}

export const maskedCardNumber = (digits: string): string =>
  digits.length > 4
    ? groupedCardNumber(digits).replace(/\d(?=(?:\D*\d){4})/g, '•')
    : groupedCardNumber(digits);

/** The position in a grouped number that has `count` digits before it. */
export function caretAfterDigits(grouped: string, count: number): number {
  let [place, seen] = [0, 0];
  while (seen < count && place < grouped.length) if (/\d/.test(grouped.charAt(place++))) seen++;
  return place;
}

/** What an expiry's field holds after a change, so that nobody has to type the slash. */
export function typedExpiry(text: string, previous: string): string {
  const pasted = text.length > previous.length + 1 && parseExpiry(text);
  if (pasted) return formatExpiry(pasted);
  const isDeletion = text.length < previous.length;
  const [first = '', ...rest] = text.trim().split('/');
  const hasSlash = rest.length > 0;
  const hadSlash = previous.includes('/');
  let month = digitsOf(first);
  let year = hasSlash ? digitsOf(rest.join('')) : month.slice(2);
  month = month.slice(0, 2);
  if (!hasSlash && month.length === 2 && Number(month) > 12) {
    year = month.charAt(1) + year;
    month = `0${month.charAt(0)}`;
  }
  if (month.length === 1 && (hasSlash ? !hadSlash : month > '1' && !isDeletion)) month = `0${month}`;
  // "202" may be on the way to "2028".
  const isHalfway = !isDeletion && /^20\d$/.test(year);
  if (!isHalfway) year = year.length === 4 ? year.slice(2) : year.slice(0, 2);
  if (month.length < 2) return hasSlash && hadSlash ? `${month}/${year}` : month;
  if (year) return `${month}/${year}`;
  return isDeletion && !hasSlash ? month : `${month}/`;
}

/** What was read of a card, on one line. */
export const readSummaryOf = ({ cc_number = '', cc_exp, cc_name }: FormValues): string =>
  [cc_number && `•••• ${digitsOf(cc_number).slice(-4)}`, cc_exp, cc_name].filter(Boolean).join(' · ');
