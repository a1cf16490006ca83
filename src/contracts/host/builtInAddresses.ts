import { normalizeAddressText } from '../../foundation/model/postal/countries.ts';
import { type AddressParts, type AddressSuggestion, tambAddressSuggestionLine } from './addresses.ts';

const COUNTRY_NAMES = { US: 'United States', CA: 'Canada', GB: 'United Kingdom', AU: 'Australia' };
const MOST_SUGGESTIONS = 5;

interface Place {
  street?: string;
  city: string;
  state: string;
  postalCode: string;
  countryCode: keyof typeof COUNTRY_NAMES;
}

function addressSuggestionOf({ street, city, state, postalCode, countryCode }: Place): {
  title: string;
  subtitle: string;
  parts: AddressParts;
} {
  const country = COUNTRY_NAMES[countryCode];
  const cityLine = countryCode === 'GB' ? `${city} ${postalCode}` : `${city}, ${state} ${postalCode}`;
  const formatted = [street, cityLine, country].filter(Boolean).join(', ');
  return {
    title: street || cityLine,
    subtitle: street ? `${cityLine}, ${country}` : country,
    parts: { ...(street && { street }), city, state, postalCode, country, countryCode, formatted },
  };
}

/** Invented streets in real towns. */
const PLACES = (
  [
    ['120 Alder Street', 'San Francisco', 'CA', '94110', 'US'],
    ['120 Alder Court', 'Portland', 'OR', '97205', 'US'],
    ['1200 Almond Avenue', 'Austin', 'TX', '78701', 'US'],
    ['48 Juniper Lane', 'Brooklyn', 'NY', '11201', 'US'],
    ['75 Maple Crescent', 'Toronto', 'ON', 'M5V 2T6', 'CA'],
    ['12 Wren Mews', 'London', 'England', 'N1 9GU', 'GB'],
    ['9 Wattle Parade', 'Sydney', 'NSW', '2000', 'AU'],
  ] as const
).map(([street, city, state, postalCode, countryCode]) => ({ street, city, state, postalCode, countryCode }));

const recordOf = (place: Place, id: string) => ({ id, ...addressSuggestionOf(place) });
const STREETS = PLACES.map((place, index) => recordOf(place, `street-${index}`));
const TOWNS = PLACES.map((place, index) => recordOf({ ...place, street: '' }, `town-${index}`));

const wordsOf = (text: string) => normalizeAddressText(text).split(' ');

/** A small address book for use without a lookup service. A query that begins with a postal code finds its town. */
export function suggestBuiltInAddresses(query: string): AddressSuggestion[] {
  const code = normalizeAddressText(query.split(',')[0] ?? '');
  const towns = TOWNS.filter(({ parts }) => normalizeAddressText(parts.postalCode ?? '') === code);
  const streets = STREETS.filter((record) => {
    const words = wordsOf(tambAddressSuggestionLine(record));
    return wordsOf(query).every((typed) => words.some((word) => word.startsWith(typed)));
  });
  return [...towns, ...streets]
    .slice(0, MOST_SUGGESTIONS)
    .map(({ id, title, subtitle }) => ({ id, title, subtitle }));
}

export const resolveBuiltInAddress = (id: string): AddressParts | undefined =>
  [...STREETS, ...TOWNS].find((record) => record.id === id)?.parts;
