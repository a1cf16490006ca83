import { lazy } from '../../lazy.ts';
import { foldText } from '../../searchWords.ts';

/** ISO 3166 codes of the places that post is delivered to. */
const COUNTRY_CODES: readonly string[] =
  `AD AE AF AG AI AL AM AO AR AS AT AU AW AX AZ BA BB BD BE BF BG BH BI BJ BL BM BN BO BQ BR BS BT BW BY BZ CA CC CD CF
  CG CH CI CK CL CM CN CO CR CU CV CW CX CY CZ DE DJ DK DM DO DZ EC EE EG EH ER ES ET FI FJ FK FM FO FR GA GB GD GE GF
  GG GH GI GL GM GN GP GQ GR GT GU GW GY HK HN HR HT HU ID IE IL IM IN IO IQ IR IS IT JE JM JO JP KE KG KH KI KM KN KP
  KR KW KY KZ LA LB LC LI LK LR LS LT LU LV LY MA MC MD ME MF MG MH MK ML MM MN MO MP MQ MR MS MT MU MV MW MX MY MZ NA
  NC NE NF NG NI NL NO NP NR NU NZ OM PA PE PF PG PH PK PL PM PN PR PS PT PW PY QA RE RO RS RU RW SA SB SC SD SE SG SH
  SI SJ SK SL SM SN SO SR SS ST SV SX SY SZ TC TD TG TH TJ TK TL TM TN TO TR TT TV TW TZ UA UG US UY UZ VA VC VE VG VI
  VN VU WF WS XK YE YT ZA ZM ZW`.split(/\s+/);

const OTHER_NAMES: Record<string, readonly string[]> = {
  US: ['USA', 'America', 'United States of America'],
  GB: ['UK', 'Great Britain', 'England', 'Scotland', 'Wales', 'Northern Ireland'],
  AE: ['UAE'],
  BE: ['Belgique'],
  CH: ['Suisse', 'Svizzera'],
  CZ: ['Czech Republic'],
  HK: ['Hong Kong'],
  NL: ['The Netherlands'],
  TR: ['Turkey'],
};

/** For comparing what people write: without case, accents and punctuation. */
export const normalizeAddressText = (text: string, locale = 'en'): string =>
  foldText(text, locale)
    .replace(/[\p{M}.'’]/gu, '')
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();

/** Every country under its name in a language, in that language's order. */
export function countryOptions(locale: string): { value: string; label: string }[] {
  const names = new Intl.DisplayNames([locale], { type: 'region' });
  const { compare } = new Intl.Collator(locale);
  return COUNTRY_CODES.map((value) => ({ value, label: names.of(value) ?? value })).sort((a, b) =>
    compare(a.label, b.label),
  );
}

/** The country's name in the language that most people there speak. */
function ownNameOf(country: string): string {
  const { language } = new Intl.Locale(`und-${country}`).maximize();
  return new Intl.DisplayNames([language], { type: 'region' }).of(country) ?? country;
}

const codesByName = lazy(
  () =>
    new Map(
      countryOptions('en').flatMap(({ value, label }) =>
        [value, label, ...(OTHER_NAMES[value] ?? [])].map((name) => [normalizeAddressText(name), value]),
      ),
    ),
);
const codesByOwnName = lazy(
  () => new Map(COUNTRY_CODES.map((country) => [normalizeAddressText(ownNameOf(country)), country])),
);

/** The country that a code, an English name or its own name stands for; "" when none does. */
export function countryCodeOf(text: string): string {
  const name = normalizeAddressText(text);
  return codesByName().get(name) ?? codesByOwnName().get(name) ?? '';
}

/** Where speakers of a language most likely live; "" when the tag doesn't tell. */
export function countryOfLanguageTag(tag: string): string {
  try {
    return countryCodeOf(new Intl.Locale(tag).maximize().region ?? '');
  } catch {
    return '';
  }
}
