import { attemptSync } from '../../foundation/attemptSync.ts';
import {
  isEuropeanPortugueseTag,
  isSupportedLocaleTag,
  joinLocaleRegion,
  SUPPORTED_LOCALES,
  type SupportedLocale,
} from '../../foundation/model/settings/locales.ts';

/** The first of the user's languages in which the app has texts. */
export function supportedLocaleOf(languages: readonly string[], region: string): SupportedLocale {
  for (const language of languages) {
    const locale = matchLocale(joinLocaleRegion({ locale: language, region }));
    if (locale) return locale;
  }
  return SUPPORTED_LOCALES[0].tag;
}

function matchLocale(tag: string): SupportedLocale | undefined {
  const parsed = attemptSync(() => new Intl.Locale(tag).maximize());
  if (!parsed.ok) return undefined;
  const { language, script } = parsed.value;
  if (language === 'zh') return script === 'Hant' ? 'zh-TW' : 'zh-CN';
  if (language === 'pt') return isEuropeanPortugueseTag(tag) ? 'pt-PT' : 'pt';
  // Both written forms of Norwegian are understood everywhere in the country.
  if (language === 'no' || language === 'nn') return 'nb';
  return isSupportedLocaleTag(language) ? language : undefined;
}
