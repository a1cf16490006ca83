import { AsYouType, isSupportedCountry } from 'libphonenumber-js/min';
import { callingCodeOf } from './callingCodes.ts';

function readPhone(phone: string, region = '') {
  const reader = new AsYouType(isSupportedCountry(region) ? region : undefined);
  reader.input(phone);
  return reader;
}

/** Several countries share a calling code, so the one that was picked holds while its code stands. */
export function regionOfPhone(phone: string, picked: string): string {
  const reader = readPhone(phone);
  if (picked && reader.getCallingCode() === callingCodeOf(picked)) return picked;
  return reader.getCountry() ?? '';
}

/** Replaces another calling code, and drops a zero that is only dialled at home. */
export function withCallingCodeOf(region: string, phone: string): string {
  const national = readPhone(phone, region).getNumber()?.nationalNumber ?? '';
  return `+${callingCodeOf(region)} ${national}`;
}
