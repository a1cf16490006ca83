import { countryCodeOf } from './countries.ts';
import { fitsCountry } from './postalCodes.ts';
import { isRegionAbbreviation, regionOf } from './regions.ts';

/** A part that isn't known is "". */
export interface PostalAddress {
  line1: string;
  line2: string;
  city: string;
  region: string;
  postalCode: string;
  country: string;
}

interface PostalLine {
  postalCode: string;
  /** The text beside the code. */
  rest: string;
  restSide: 'before' | 'after';
  /** Set only when the code's form belongs to one country. */
  country: string;
}

const CODE_LAST = [
  { pattern: /(?:^|\s)([a-z]\d[a-z] ?\d[a-z]\d)$/i, country: 'CA' },
  { pattern: /(?:^|\s)([a-z]{1,2}\d[a-z\d]? ?\d[a-z]{2})$/i, country: 'GB' },
  { pattern: /(?:^|\s)(\d{5}-\d{4})$/, country: 'US' },
  // Many countries have such codes, and so have house numbers.
  { pattern: /(?:^|\s)(\d{4,6})$/, country: '' },
];
const CODE_FIRST = /^(\d{4} ?[A-Z]{2}|\d{2,5}-\d{3,4}|\d{3} \d\d|\d{4,6})\s+(\D.*)$/;

/** Finds the postal code in the last line of an address. */
function postalLineOf(line: string, knownCountry: string): PostalLine | undefined {
  for (const { pattern, country } of CODE_LAST) {
    const match = pattern.exec(line);
    if (!match) continue;
    const rest = line.slice(0, match.index).trim();
    if (!country && !knownCountry && !isRegionAbbreviation(rest.split(/\s+/).at(-1) ?? '')) return undefined;
    return { postalCode: (match[1] ?? '').toUpperCase(), rest, restSide: 'before', country };
  }
  const [, postalCode, rest = ''] = (knownCountry && CODE_FIRST.exec(line)) || [];
  return postalCode ? { postalCode, rest: rest.trim(), restSide: 'after', country: '' } : undefined;
}

/** Takes a whole address apart. Absent unless it has a street and a postal code. */
export function parsePastedAddress(text: string): PostalAddress | undefined {
  const parts = text
    .split(/[,;\n\r\t]/)
    .map((part) => part.trim())
    .filter(Boolean);
  if (parts.length < 2) return undefined;
  const named = countryCodeOf(parts.at(-1) ?? '');
  if (named) parts.pop();
  const line = postalLineOf(parts.pop() ?? '', named);
  if (!line || parts.length === 0) return undefined;
  const { city, region } = takeCityAndRegion(parts, line, named || line.country);
  const [line1 = '', ...others] = parts;
  const country = named || line.country || countryWith(region, line.postalCode);
  return { line1, line2: others.join(', '), city, region, postalCode: line.postalCode, country };
}

/** Removes from `parts` what it uses of them, and always leaves the street. */
function takeCityAndRegion(parts: string[], { rest, restSide }: PostalLine, country: string) {
  const isRegion = (text: string) => regionOf(country, text) !== undefined;
  const takeCity = () => (parts.length >= 2 && parts.pop()) || '';
  if (restSide === 'after') return { city: rest, region: '' };
  if (rest === '') {
    const region = (parts.length >= 3 && isRegion(parts.at(-1) ?? '') && parts.pop()) || '';
    return { city: takeCity(), region };
  }
  if (isRegion(rest)) return { city: takeCity(), region: rest };
  const words = rest.split(/\s+/);
  const count = [3, 2, 1].find((last) => words.length > last && isRegion(words.slice(-last).join(' ')));
  if (count === undefined) return { city: rest, region: '' };
  return { city: words.slice(0, -count).join(' '), region: words.slice(-count).join(' ') };
}

/** "WA" is a state of two countries; the code's length tells which. */
const countryWith = (region: string, postalCode: string): string =>
  ['US', 'AU'].find((country) => regionOf(country, region) && fitsCountry(country, postalCode)) ?? '';
