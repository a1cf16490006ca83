import {
  type CountryCode,
  getCountryCallingCode,
  isSupportedCountry,
  parsePhoneNumberFromString,
} from 'libphonenumber-js/min';

const PHONE_TEXT = /^\+?[\d\s().\-/]+$/;
/** The trunk prefix in "+44 (0) 20 …", which isn't dialled from abroad. */
const TRUNK_PREFIX = /\(\s*0\s*\)/;

/**
 * Unicode keeps each script's digits together in a row, from zero to nine, and some of these rows next to each other.
 */
function asciiDigit(digit: string): string {
  const codePoint = digit.codePointAt(0) ?? 0;
  let zero = codePoint;
  while (/\p{Nd}/u.test(String.fromCodePoint(zero - 1))) zero--;
  return String((codePoint - zero) % 10);
}

function validNumber(text: string, defaultCountry?: CountryCode): string | undefined {
  const parsed = parsePhoneNumberFromString(text, { defaultCountry, extract: false });
  return parsed?.isValid() ? parsed.number : undefined;
}

function readingsOf(text: string, region: string): (string | undefined)[] {
  const digitsOf = (written: string) => written.replace(/\D/g, '');
  if (text.startsWith('+'))
    return [text, text.replace(TRUNK_PREFIX, '')].map((variant) => validNumber(`+${digitsOf(variant)}`));
  const digits = digitsOf(text);
  const abroad = digits.startsWith('00') ? validNumber(`+${digits.slice(2)}`) : undefined;
  if (!isSupportedCountry(region)) return [abroad];
  const withOwnCode = digits.startsWith(getCountryCallingCode(region))
    ? validNumber(`+${digits}`)
    : undefined;
  return [abroad, validNumber(digits, region), withOwnCode];
}

/**
 * The number in international form. Undefined when the text can be read as two numbers, since one of them would be a
 * stranger's.
 */
export function normalizePhone(raw: string, region = ''): string | undefined {
  const text = raw
    .replace(/\p{Cf}/gu, '')
    .replace(/\p{Nd}/gu, asciiDigit)
    .replaceAll('＋', '+')
    .replace(/[\p{Pd}−]/gu, '-')
    .trim();
  if (!PHONE_TEXT.test(text)) return undefined;
  const [number, ...others] = new Set(readingsOf(text, region.toUpperCase()).filter(Boolean));
  return others.length === 0 ? number : undefined;
}
