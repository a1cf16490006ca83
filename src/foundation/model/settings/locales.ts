import { invariant } from '../../errors/invariant.ts';
import { isOneOf, isUnknownRecord } from '../../validate/records.ts';

/** The first one is the default. */
export const SUPPORTED_LOCALES = [
  { tag: 'en', endonym: 'English', englishName: 'English', direction: 'ltr' },
  { tag: 'hi', endonym: 'हिन्दी', englishName: 'Hindi', direction: 'ltr' },
  { tag: 'zh-CN', endonym: '简体中文', englishName: 'Simplified Chinese', direction: 'ltr' },
  { tag: 'zh-TW', endonym: '繁體中文', englishName: 'Traditional Chinese', direction: 'ltr' },
  { tag: 'pl', endonym: 'Polski', englishName: 'Polish', direction: 'ltr' },
  { tag: 'es', endonym: 'Español', englishName: 'Spanish', direction: 'ltr' },
  { tag: 'pt', endonym: 'Português (Brasil)', englishName: 'Brazilian Portuguese', direction: 'ltr' },
  { tag: 'ja', endonym: '日本語', englishName: 'Japanese', direction: 'ltr' },
  { tag: 'fr', endonym: 'Français', englishName: 'French', direction: 'ltr' },
  { tag: 'ko', endonym: '한국어', englishName: 'Korean', direction: 'ltr' },
  { tag: 'de', endonym: 'Deutsch', englishName: 'German', direction: 'ltr' },
  { tag: 'ru', endonym: 'Русский', englishName: 'Russian', direction: 'ltr' },
  { tag: 'tr', endonym: 'Türkçe', englishName: 'Turkish', direction: 'ltr' },
  { tag: 'ar', endonym: 'العربية', englishName: 'Arabic', direction: 'rtl' },
  { tag: 'it', endonym: 'Italiano', englishName: 'Italian', direction: 'ltr' },
  { tag: 'sv', endonym: 'Svenska', englishName: 'Swedish', direction: 'ltr' },
  { tag: 'uk', endonym: 'Українська', englishName: 'Ukrainian', direction: 'ltr' },
  { tag: 'nl', endonym: 'Nederlands', englishName: 'Dutch', direction: 'ltr' },
  { tag: 'el', endonym: 'Ελληνικά', englishName: 'Greek', direction: 'ltr' },
  { tag: 'af', endonym: 'Afrikaans', englishName: 'Afrikaans', direction: 'ltr' },
  { tag: 'he', endonym: 'עברית', englishName: 'Hebrew', direction: 'rtl' },
  { tag: 'vi', endonym: 'Tiếng Việt', englishName: 'Vietnamese', direction: 'ltr' },
  { tag: 'id', endonym: 'Bahasa Indonesia', englishName: 'Indonesian', direction: 'ltr' },
  { tag: 'ur', endonym: 'اردو', englishName: 'Urdu', direction: 'rtl' },
  { tag: 'th', endonym: 'ไทย', englishName: 'Thai', direction: 'ltr' },
  { tag: 'bn', endonym: 'বাংলা', englishName: 'Bengali', direction: 'ltr' },
  { tag: 'cs', endonym: 'Čeština', englishName: 'Czech', direction: 'ltr' },
  { tag: 'hu', endonym: 'Magyar', englishName: 'Hungarian', direction: 'ltr' },
  { tag: 'nb', endonym: 'Norsk bokmål', englishName: 'Norwegian Bokmål', direction: 'ltr' },
  { tag: 'da', endonym: 'Dansk', englishName: 'Danish', direction: 'ltr' },
  { tag: 'fi', endonym: 'Suomi', englishName: 'Finnish', direction: 'ltr' },
  { tag: 'mr', endonym: 'मराठी', englishName: 'Marathi', direction: 'ltr' },
  { tag: 'te', endonym: 'తెలుగు', englishName: 'Telugu', direction: 'ltr' },
  { tag: 'sw', endonym: 'Kiswahili', englishName: 'Swahili', direction: 'ltr' },
  { tag: 'ha', endonym: 'Hausa', englishName: 'Hausa', direction: 'ltr' },
  { tag: 'ta', endonym: 'தமிழ்', englishName: 'Tamil', direction: 'ltr' },
  { tag: 'pt-PT', endonym: 'Português (Portugal)', englishName: 'European Portuguese', direction: 'ltr' },
  { tag: 'sl', endonym: 'Slovenščina', englishName: 'Slovenian', direction: 'ltr' },
] as const;

export type SupportedLocale = (typeof SUPPORTED_LOCALES)[number]['tag'];

/** "system" follows the languages of the computer. */
export type LocalePreference = 'system' | SupportedLocale;

export interface LocaleState {
  preference: LocalePreference;
  systemLanguage?: string;
  systemRegion?: string;
  resolved: SupportedLocale;
}

/** Regions in which Portuguese is written as in Portugal. */
const EUROPEAN_PORTUGUESE_REGIONS = 'pt ao ch cv fr gq gw lu mo mz st tl'.split(' ');

export const isSupportedLocaleTag = (value: unknown): value is SupportedLocale =>
  SUPPORTED_LOCALES.some(({ tag }) => tag === value);

export const isLocalePreference = (value: unknown): value is LocalePreference =>
  value === 'system' || isSupportedLocaleTag(value);

const isTextOrAbsent = (value: unknown) => value === undefined || typeof value === 'string';

export const isLocaleState = (value: unknown): value is LocaleState =>
  isUnknownRecord(value) &&
  isLocalePreference(value.preference) &&
  isTextOrAbsent(value.systemLanguage) &&
  isTextOrAbsent(value.systemRegion) &&
  isSupportedLocaleTag(value.resolved);

export function localeDirectionOf(tag: string): 'ltr' | 'rtl' {
  const locale = SUPPORTED_LOCALES.find((row) => row.tag === tag);
  invariant(locale, `no locale row for ${tag}`);
  return locale.direction;
}

export function isEuropeanPortugueseTag(tag: string): boolean {
  const [language, ...subtags] = tag.toLowerCase().split('-');
  // What follows a single character is an extension, and says nothing of the region.
  const extensionAt = subtags.findIndex((subtag) => subtag.length === 1);
  const region = subtags
    .slice(0, extensionAt < 0 ? undefined : extensionAt)
    .find((subtag) => subtag.length === 2);
  return language === 'pt' && isOneOf(EUROPEAN_PORTUGUESE_REGIONS, region);
}

export const joinLocaleRegion = ({ locale, region }: { locale: string; region: string }): string =>
  /^[a-z]{2,3}$/.test(locale) && /^[A-Z]{2}$/.test(region) ? `${locale}-${region}` : locale;
