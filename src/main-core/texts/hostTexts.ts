import english from 'messages:host';
import translations from 'translations:host';
import type { Catalog } from '../../foundation/messages/compiledMessage.ts';
import { loadTexts } from '../../foundation/messages/loadTexts.ts';
import { createTexts, type Texts } from '../../foundation/messages/texts.ts';

/** The texts of menus, notifications and dialogs. Whoever holds them speaks the language in use. */
export interface HostTexts extends Texts {
  /** Resolves when the texts are in that language, or in English for want of a translation. */
  showLanguage(locale: string): Promise<void>;
}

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
      const loaded = await loadTexts(locale, englishCatalog, translations);
      if (wanted === locale) current = loaded;
    },
  };
}
