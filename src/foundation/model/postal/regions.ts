import { normalizeAddressText } from './countries.ts';

export interface Region {
  /** The abbreviation that addresses use. */
  value: string;
  label: string;
}

const regionList = (table: string): Region[] =>
  table.split(/,\s+/).map((entry) => {
    const [value = '', ...words] = entry.split(/\s+/);
    return { value, label: words.join(' ') };
  });

/** The countries whose addresses name a state or province by its abbreviation. */
const REGIONS = new Map([
  [
    'US',
    regionList(`AL Alabama, AK Alaska, AZ Arizona, AR Arkansas, CA California, CO Colorado, CT Connecticut,
      DE Delaware, DC District of Columbia, FL Florida, GA Georgia, GU Guam, HI Hawaii, ID Idaho, IL Illinois,
      IN Indiana, IA Iowa, KS Kansas, KY Kentucky, LA Louisiana, ME Maine, MD Maryland, MA Massachusetts,
      MI Michigan, MN Minnesota, MS Mississippi, MO Missouri, MT Montana, NE Nebraska, NV Nevada,
      NH New Hampshire, NJ New Jersey, NM New Mexico, NY New York, NC North Carolina, ND North Dakota, OH Ohio,
      OK Oklahoma, OR Oregon, PA Pennsylvania, PR Puerto Rico, RI Rhode Island, SC South Carolina,
      SD South Dakota, TN Tennessee, TX Texas, UT Utah, VT Vermont, VI Virgin Islands, VA Virginia,
      WA Washington, WV West Virginia, WI Wisconsin, WY Wyoming`),
  ],
  [
    'CA',
    regionList(`AB Alberta, BC British Columbia, MB Manitoba, NB New Brunswick, NL Newfoundland and Labrador,
      NT Northwest Territories, NS Nova Scotia, NU Nunavut, ON Ontario, PE Prince Edward Island, QC Quebec,
      SK Saskatchewan, YT Yukon`),
  ],
  [
    'AU',
    regionList(`ACT Australian Capital Territory, NSW New South Wales, NT Northern Territory, QLD Queensland,
      SA South Australia, TAS Tasmania, VIC Victoria, WA Western Australia`),
  ],
]);

/** Empty where the region is free text. */
export const regionsOf = (country: string): readonly Region[] => REGIONS.get(country) ?? [];

/** By abbreviation or name. Without a country, the region of the first country that has it. */
export function regionOf(country: string, text: string): Region | undefined {
  const wanted = normalizeAddressText(text);
  return (country === '' ? [...REGIONS.values()].flat() : regionsOf(country)).find(({ value, label }) =>
    [value, label].some((name) => normalizeAddressText(name) === wanted),
  );
}

export const isRegionAbbreviation = (word: string): boolean =>
  regionOf('', word)?.value === word.replaceAll('.', '').toUpperCase();
