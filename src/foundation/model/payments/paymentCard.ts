import { plainFigures } from '../../plainFigures.ts';

export type CardBrand = 'amex' | 'visa' | 'mastercard' | 'discover';

export interface BrandRules {
  brand: CardBrand;
  /** The usual length comes first. */
  lengths: readonly number[];
  codeLength: 3 | 4;
}

export interface CardExpiry {
  month: number;
  year: number;
}

export const CARD_NUMBER_MIN_DIGITS = 13;
export const CARD_NUMBER_MAX_DIGITS = 19;
export const CARD_HOLDER_MAX_LENGTH = 200;

const BRANDS: readonly (readonly [prefix: RegExp, rules: BrandRules])[] = [
  [/^3[47]/, { brand: 'amex', lengths: [15], codeLength: 4 }],
  [/^4/, { brand: 'visa', lengths: [16, 13, 19], codeLength: 3 }],
  [/^(?:5[1-5]|222[1-9]|22[3-9]|2[3-6]|27[01]|2720)/, { brand: 'mastercard', lengths: [16], codeLength: 3 }],
  [/^(?:6011|64[4-9]|65)/, { brand: 'discover', lengths: [16, 19], codeLength: 3 }],
];

/** A number as people type it, without its spaces and hyphens. */
export const cardDigitsOf = (text: string): string => plainFigures(text).replace(/[\s\p{Pd}]/gu, '');

/** 13 to 19 digits with the right check digit. */
export function isCardNumber(digits: string): boolean {
  if (digits.length < CARD_NUMBER_MIN_DIGITS || digits.length > CARD_NUMBER_MAX_DIGITS) return false;
  if (!/^\d+$/.test(digits)) return false;
  const sum = digits
    .split('')
    .toReversed()
    .reduce((total, digit, place) => {
      const value = Number(digit) * (place % 2 === 0 ? 1 : 2);
      return total + (value > 9 ? value - 9 : value);
    }, 0);
  return sum % 10 === 0;
}

/** The first digits are enough. */
export const brandOf = (digits: string): BrandRules | undefined =>
  BRANDS.find(([prefix]) => prefix.test(digits))?.[1];

export function isSecurityCodeFor(digits: string, code: string): boolean {
  const rules = brandOf(digits);
  const length = rules?.lengths.includes(digits.length) ? rules.codeLength : 3;
  return code.length === length && /^\p{Nd}+$/u.test(code);
}

/** Widens a year of two digits. Absent unless it is a month of this century. */
export function expiryOf(month: number, year: number): CardExpiry | undefined {
  const fullYear = year >= 1 && year <= 99 ? 2000 + year : year;
  const isMonth = Number.isInteger(month) && month >= 1 && month <= 12;
  const isYear = Number.isInteger(fullYear) && fullYear >= 2000 && fullYear <= 2099;
  return isMonth && isYear ? { month, year: fullYear } : undefined;
}

/** Reads "04/27", "4 / 2027", "04 27", "0427", "2027-04" and "202704". The year has four digits. */
export function parseExpiry(text: string): CardExpiry | undefined {
  const { month, year } =
    [
      /^(?<month>\d\d?)\s*[/.\s-]\s*(?<year>\d\d|\d{4})$/,
      // No month begins with "20".
      /^(?<year>20\d\d)\s*[/.\s-]?\s*(?<month>\d\d?)$/,
      /^(?<month>\d\d)(?<year>\d\d|\d{4})$/,
    ]
      .map((form) => form.exec(plainFigures(text).trim())?.groups)
      .find(Boolean) ?? {};
  return expiryOf(Number(month), Number(year));
}

/** "MM/YY", as forms hold it. */
export const formatExpiry = ({ month, year }: CardExpiry): string =>
  [month, year % 100].map((part) => String(part).padStart(2, '0')).join('/');
