import type { Catalog } from './compiledMessage.ts';
import { reportOnce } from './reportOnce.ts';
import { createTexts, type RichTexts } from './texts.ts';

export type TranslationLoaders = Readonly<
  Partial<Record<string, () => Promise<{ default: Catalog['messages'] }>>>
>;

/** Never fails: English stands in for what isn't translated or can't be read, and figures still go by the locale. */
export async function loadTexts(
  locale: string,
  english: Catalog,
  loaders: TranslationLoaders,
): Promise<RichTexts> {
  const translated = await loaders[locale]?.().catch(() =>
    reportOnce(`The texts in "${locale}" can't be read`),
  );
  return createTexts([{ locale, messages: translated?.default ?? {} }, english]);
}
