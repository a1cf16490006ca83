const LANGUAGES = [
  'ar',
  'ar-x-fm',
  'bg',
  'bn',
  'ca',
  'cs',
  'da',
  'de',
  'el',
  'en',
  'en-gb',
  'en-ss',
  'en-xx',
  'es',
  'fa',
  'fi',
  'fil',
  'fr',
  'gu',
  'he',
  'hi',
  'hr',
  'hu',
  'id',
  'it',
  'ja',
  'kn',
  'ko',
  'mr',
  'msa',
  'nl',
  'no',
  'pl',
  'pt',
  'ro',
  'ru',
  'sk',
  'sr',
  'sv',
  'ta',
  'th',
  'tr',
  'uk',
  'ur',
  'vi',
  'zh-cn',
  'zh-tw',
  // The app speaks these, too.
  'af',
  'ha',
  'pt-pt',
  'sl',
  'sw',
  'te',
] as const;
export type CommerceLanguage = (typeof LANGUAGES)[number];

/** Both are written in the kit's own words. */
export const ENGLISH_LANGUAGES = ['en', 'en-gb'] as const satisfies readonly CommerceLanguage[];

/** For lists of languages to choose from, in which English stands once. */
export const LANGUAGES_WITHOUT_BRITISH = LANGUAGES.filter((language) => language !== 'en-gb');

const DEFAULT_LANGUAGE: CommerceLanguage = 'en';
const RIGHT_TO_LEFT: readonly CommerceLanguage[] = ['ar', 'ar-x-fm', 'he', 'fa', 'ur'];

/** What others call the same language. */
const aliases = new Map<string, CommerceLanguage>([
  ['ms', 'msa'],
  ['nb', 'no'],
  ['nn', 'no'],
  ['tl', 'fil'],
  ['zh', 'zh-cn'],
  ['zh-hans', 'zh-cn'],
  ['zh-hant', 'zh-tw'],
  ['zh-hk', 'zh-tw'],
  ['zh-mo', 'zh-tw'],
]);

export const getDirection = (language: CommerceLanguage): 'rtl' | 'ltr' =>
  RIGHT_TO_LEFT.includes(language) ? 'rtl' : 'ltr';

const resolveLanguageInput = (tag: string): string => tag.trim().toLowerCase().replaceAll('_', '-');

/** Leaves out subtags from the end until a language is known: "de-AT" is German. */
export function tryResolveLanguage(tag: string): CommerceLanguage | undefined {
  const subtags = resolveLanguageInput(tag).split('-');
  for (let count = subtags.length; count > 0; count--) {
    const start = subtags.slice(0, count).join('-');
    const found = LANGUAGES.find((language) => language === start) ?? aliases.get(start);
    if (found) return found;
  }
  return undefined;
}

export const resolveLanguage = (tag: string): CommerceLanguage => tryResolveLanguage(tag) ?? DEFAULT_LANGUAGE;
