import { AsYouType, isSupportedCountry } from 'libphonenumber-js/min';
import { countryOfLanguageTag } from '../../../../foundation/model/postal/countries.ts';
import { plainFigures } from '../../../../foundation/plainFigures.ts';
import { callingCodeOf, isKnownRegion } from './callingCodes.ts';

function readPhone(phone: string, region = '') {
  const reader = new AsYouType(isSupportedCountry(region) ? region : undefined);
  reader.input(plainFigures(phone));
  return reader;
}

/** Several countries share a calling code, so the country that was picked stays as long as the number has its code. */
export function regionOfPhone(phone: string, picked: string): string {
  const reader = readPhone(phone);
  if (picked && reader.getCallingCode() === callingCodeOf(picked)) return picked;
  return reader.getCountry() ?? '';
}

/**
 * Whether it was typed as the region's people dial another country, such as "011 44 20 7946 0000" in the USA. "0117 496
 * 0123" only begins like that: it is Bristol's own.
 */
export const isDialledAbroad = (phone: string, region: string): boolean =>
  readPhone(phone, region).isInternational() && dialledNumberOf(phone, region) !== null;

/** Replaces another calling code, and drops a zero that is only dialled at home. All else stays as it was typed. */
export function withCallingCodeOf(region: string, phone: string): string {
  const national = readPhone(phone, region).getNumber()?.nationalNumber ?? '';
  return `+${callingCodeOf(region)} ${typedFrom(national, phone) ?? national}`;
}

/** What was typed, without the digits before the national number. Undefined when that isn't a part of it. */
function typedFrom(national: string, phone: string): string | undefined {
  const digits = phone.replaceAll(/\D/g, '');
  // Lucerne's numbers begin with the 41 of Switzerland.
  const before = digits.includes(national)
    ? digits.lastIndexOf(national)
    : digits.indexOf(national.slice(0, 4));
  if (national === '' || before < 0) return undefined;
  let digitsSeen = 0;
  const rest = phone.replaceAll(/\d/g, (digit) => (digitsSeen++ < before ? '' : digit));
  // Such as the "+ () " of "+44 (0) 20".
  return rest.replace(/^[^\d(]*(?:\(\))?[^\d(]*/, '').trim();
}

export function regionFromLocale(locale: string): string {
  const region = countryOfLanguageTag(locale);
  return isKnownRegion(region) ? region : 'US';
}

/** As the network dials it, such as "+442079460000". Null while it can't be a whole number. */
export function dialledNumberOf(phone: string, region: string): string | null {
  // Of two numbers, `readPhone` takes the first, but the new one may have been typed behind the old one.
  if (/\d.*\+.*\d/.test(plainFigures(phone))) return null;
  const number = readPhone(phone, region).getNumber();
  return number?.isPossible() ? number.number : null;
}

/** A dialled number, in groups that people can read. Any other text stays as it came: formatting would drop a part. */
export const phoneText = (phone: string): string =>
  (/^\+\d+$/.test(phone) && readPhone(phone).getNumber()?.formatInternational()) || phone;
