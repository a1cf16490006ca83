import english from 'messages:host';
import type { Catalog } from '../../foundation/messages/compiledMessage.ts';
import { reportOnce } from '../../foundation/messages/reportOnce.ts';
import { createTexts, type Texts } from '../../foundation/messages/texts.ts';

/** The texts of menus, notifications and dialogs. Whoever holds them speaks the language in use. */
export interface HostTexts extends Texts {
  /** Resolves when the texts are in that language, or in English for want of a translation. */
  showLanguage(locale: string): Promise<void>;
}

/** A translation is a file named by its language tag, in the form of the English catalog. */
const translations = import.meta.glob<Catalog['messages']>('./translations/*.json', { import: 'default' });

const englishCatalog: Catalog = { locale: 'en', messages: english };

export function createHostTexts(): HostTexts {
  let current = createTexts([englishCatalog]);
  let wanted = englishCatalog.locale;
  return {
    get locale() {
      return current.locale;
    },
    say: (id, values) => current.say(id, values),
    async showLanguage(locale) {
      wanted = locale;
      const load = translations[`./translations/${locale}.json`];
      if (!load && locale !== englishCatalog.locale)
        reportOnce(`The host has no texts in "${locale}": English stands in`);
      const messages = await load?.().catch(() =>
        reportOnce(`The host's texts in "${locale}" can't be read`),
      );
      if (wanted !== locale) return;
      current = createTexts(messages ? [{ locale, messages }, englishCatalog] : [englishCatalog]);
    },
  };
}
