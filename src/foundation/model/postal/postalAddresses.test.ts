import { expect, test } from 'vitest';
import { countryOfLanguageTag } from './countries.ts';
import { parsePastedAddress } from './postalAddresses.ts';
import { normalizePostalCode, regionOfPostalCode } from './postalCodes.ts';

test.each([
  ['1 Main St, Apt 4, San Francisco, CA 94110', '1 Main St|Apt 4|San Francisco|CA|94110|US'],
  ['1 Main St\nNew York New York 10001-1234\nU.S.A.', '1 Main St||New York|New York|10001-1234|US'],
  ['5 Hay St, Perth WA 6000', '5 Hay St||Perth|WA|6000|AU'],
  ['9 King St, Toronto, ON, m5h 1a1', '9 King St||Toronto|ON|M5H 1A1|CA'],
  ['3 High St, London SW1A 2AA', '3 High St||London||SW1A 2AA|GB'],
  ['Torstraße 1, 10119 Berlin, Germany', 'Torstraße 1||Berlin||10119|DE'],
  ['Ringstraße 2\n1010 Wien\nÖsterreich', 'Ringstraße 2||Wien||1010|AT'],
  ['Storgata 3, 0155 Oslo, Norge', 'Storgata 3||Oslo||0155|NO'],
  ['Torstraße 1, 10119 Berlin', undefined],
  ['1 Main St, Suite 1200', undefined],
  ['CA 94110, United States', undefined],
])('reads the pasted address %j', (text, want) => {
  const address = parsePastedAddress(text);
  expect(address && Object.values(address).join('|')).toBe(want);
});

test.each([
  ['US', '94110-1234', '94110', 'CA'],
  ['US', '02139', '02139', 'MA'],
  ['US', '09012', '09012', ''],
  ['US', '9411', undefined, ''],
  ['CA', 'm5h1a1', 'M5H 1A1', 'ON'],
  ['AU', '2601', '2601', 'ACT'],
  ['GB', 'sw1a2aa', 'SW1A 2AA', ''],
  ['', '94110', undefined, ''],
])('the postal code %s %s reads "%s", in the region "%s"', (country, code, whole, region) => {
  expect([normalizePostalCode(country, code), regionOfPostalCode(country, code)]).toEqual([whole, region]);
});

test('a language tag gives its likely country', () => {
  expect(['de', 'en-GB', 'es-419', '?'].map(countryOfLanguageTag)).toEqual(['DE', 'GB', '', '']);
});
