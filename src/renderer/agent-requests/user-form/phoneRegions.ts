import { isDialledAbroad, withCallingCodeOf } from '../../platform/app-kit/fields/phoneCountry.ts';

/** A number of another region than the user's gets its calling code, unless it was typed with one. */
export function formatPhoneForRegion(phone: {
  number: string;
  region: string | undefined;
  homeRegion: string;
}): string {
  const { number, region, homeRegion } = phone;
  const isComplete =
    /^\s*(?:\+|00)/.test(number) || isDialledAbroad(number, homeRegion) || !/\p{Nd}/u.test(number);
  return isComplete || !region || region === homeRegion ? number : withCallingCodeOf(region, number);
}
