import { plainFigures } from '../../plainFigures.ts';

/** Each group is a part of the code; `joiner` stands between them. */
const FORMS: Record<string, { pattern: RegExp; joiner: string }> = {
  US: { pattern: /^(\d{5})(?:\d{4})?$/, joiner: '' },
  CA: { pattern: /^([A-Z]\d[A-Z])(\d[A-Z]\d)$/, joiner: ' ' },
  GB: { pattern: /^([A-Z]{1,2}\d[A-Z\d]?)(\d[A-Z]{2})$/, joiner: ' ' },
  NL: { pattern: /^(\d{4})([A-Z]{2})$/, joiner: ' ' },
  SE: { pattern: /^(\d{3})(\d\d)$/, joiner: ' ' },
  JP: { pattern: /^(\d{3})(\d{4})$/, joiner: '-' },
  BR: { pattern: /^(\d{5})(\d{3})$/, joiner: '-' },
  PL: { pattern: /^(\d\d)(\d{3})$/, joiner: '-' },
  PT: { pattern: /^(\d{4})(\d{3})$/, joiner: '-' },
  ...digitsIn(4, 'AT AU BE CH DK HU NO NZ ZA'),
  ...digitsIn(5, 'DE ES FI FR IT KR MX TR'),
  ...digitsIn(6, 'CN IN SG'),
};

function digitsIn(count: number, countries: string) {
  const form = { pattern: new RegExp(`^(\\d{${count}})$`), joiner: '' };
  return Object.fromEntries(countries.split(' ').map((country) => [country, form]));
}

/** The code as it is looked up: in capitals, and without a ZIP code's extension. Absent unless it is whole. */
export function normalizePostalCode(country: string, code: string): string | undefined {
  const form = Object.hasOwn(FORMS, country) ? FORMS[country] : undefined;
  return form?.pattern
    .exec(
      plainFigures(code)
        .toUpperCase()
        .replace(/[\s\p{Pd}−ー]/gu, ''),
    )
    ?.slice(1)
    .join(form.joiner);
}

/** Where the form of a country's codes isn't known here, any code fits. */
export const fitsCountry = (country: string, code: string): boolean =>
  !Object.hasOwn(FORMS, country) || normalizePostalCode(country, code) !== undefined;

/** Each entry holds from its number up to the next; "-" is a stretch without one region. */
const US_BY_FIRST_THREE = `005 NY, 006 PR, 008 VI, 009 PR, 010 MA, 028 RI, 030 NH, 039 ME, 050 VT, 055 MA, 056 VT,
  060 CT, 070 NJ, 090 -, 100 NY, 150 PA, 197 DE, 200 DC, 201 VA, 202 DC, 206 MD, 220 VA, 247 WV, 270 NC, 290 SC,
  300 GA, 320 FL, 340 -, 341 FL, 350 AL, 370 TN, 386 MS, 398 GA, 400 KY, 430 OH, 460 IN, 480 MI, 500 IA, 530 WI,
  550 MN, 569 DC, 570 SD, 580 ND, 590 MT, 600 IL, 630 MO, 660 KS, 680 NE, 700 LA, 716 AR, 730 OK, 733 TX, 734 OK,
  750 TX, 800 CO, 820 WY, 832 ID, 840 UT, 850 AZ, 870 NM, 885 TX, 889 NV, 900 CA, 962 -, 967 HI, 969 -, 970 OR,
  980 WA, 995 AK`;
const AU_BY_CODE = `0200 ACT, 0300 -, 0800 NT, 1000 NSW, 2600 ACT, 2619 NSW, 2900 ACT, 2921 NSW, 3000 VIC, 4000 QLD,
  5000 SA, 6000 WA, 7000 TAS, 8000 VIC, 9000 QLD`;
const CA_BY_FIRST_LETTER = `A NL, B NS, C PE, D -, E NB, F -, G QC, I -, J QC, K ON, O -, P ON, Q -, R MB, S SK,
  T AB, U -, V BC, W -, Y YT, Z -`;

const STRETCHES = new Map(
  Object.entries({ US: US_BY_FIRST_THREE, AU: AU_BY_CODE, CA: CA_BY_FIRST_LETTER }).map(
    ([country, table]) => [country, table.split(/,\s+/).map((entry) => entry.split(' '))],
  ),
);

/** The region's abbreviation; "" when the code doesn't tell. */
export function regionOfPostalCode(country: string, code: string): string {
  const whole = normalizePostalCode(country, code);
  if (whole === undefined) return '';
  const region = STRETCHES.get(country)?.findLast(([from = '']) => from <= whole)?.[1];
  return region === undefined || region === '-' ? '' : region;
}
