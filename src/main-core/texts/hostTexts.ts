import pageLanguages from 'languages:pages';
import english from 'messages:host';
import translations from 'translations:host';
import type { Catalog } from '../../foundation/messages/compiledMessage.ts';
import { loadTexts } from '../../foundation/messages/loadTexts.ts';
import { createTexts, type Texts } from '../../foundation/messages/texts.ts';

/** The texts of menus, notifications and dialogs, always in the language in use. */
export interface HostTexts extends Texts {
  /** For what a page will show: it stays English where pages do. */
  forPages: Texts;
  /** Resolves when the texts are in that language, or in English for want of a translation. */
  showLanguage(locale: string): Promise<void>;
}

const englishCatalog: Catalog = { locale: 'en', messages: english };

const following = (current: () => Texts): Texts => ({
  get locale() {
    return current().locale;
  },
  say: (id, values) => current().say(id, values),
});

export function createHostTexts(spokenByPages = pageLanguages): HostTexts {
  let own = createTexts([englishCatalog]);
  let ofPages = own;
  let wanted = englishCatalog.locale;
  return Object.assign(
    following(() => own),
    {
      forPages: following(() => ofPages),
      async showLanguage(locale: string) {
        wanted = locale;
        const loaded = await loadTexts(locale, englishCatalog, translations);
        if (wanted !== locale) return;
        own = loaded;
        ofPages = spokenByPages.includes(locale)
          ? loaded
          : createTexts([{ locale, messages: {} }, englishCatalog]);
      },
    },
  );
}
