import { countryOfLanguageTag } from '../../../foundation/model/postal/countries.ts';
import { callingCodeOf, isKnownRegion } from '../../platform/app-kit/fields/callingCodes.ts';

export function regionFromLocale(locale: string): string {
  const region = countryOfLanguageTag(locale);
  return isKnownRegion(region) ? region : 'US';
}

/** A number of another region than the user's gets its calling code. */
export function formatPhoneForRegion(phone: {
  number: string;
  region: string | undefined;
  homeRegion: string;
}): string {
  const { number, region, homeRegion } = phone;
  const trimmed = number.trim();
  if (trimmed === '' || trimmed.startsWith('+') || !region || region === homeRegion) return number;
  return `+${callingCodeOf(region)} ${trimmed}`;
}
