import { getCountries, getCountryCallingCode } from 'libphonenumber-js/min';

const CALLING_CODES = new Map<string, string>(
  getCountries().map((region) => [region, getCountryCallingCode(region)]),
);

export const isKnownRegion = (region: string): boolean => CALLING_CODES.has(region);

export const callingCodeOf = (region: string): string => CALLING_CODES.get(region) ?? '';
