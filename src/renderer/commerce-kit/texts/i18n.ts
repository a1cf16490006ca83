import english from 'messages:commerce-kit';
import translations from 'translations:commerce-kit';
import type { Catalog, MessageValues } from '../../../foundation/messages/compiledMessage.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { createTexts, type RichTexts } from '../../../foundation/messages/texts.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { type CommerceLanguage, tryResolveLanguage } from './languages.ts';

type Messages = Catalog['messages'];

/** The kit's texts in one language, whatever the rest of the page speaks. */
export interface CommerceI18n {
  readonly language: CommerceLanguage;
  readonly isInitialized: boolean;
  texts: CellView<RichTexts>;
  /** Puts texts in the place of others. They show at once. */
  addTexts(texts: Messages): void;
}

export type Translate = (id: MessageId, values?: MessageValues) => string;

/** Empty for a language without translations: English stands in. */
async function loadMessages(language: CommerceLanguage): Promise<Messages> {
  const loaded = await translations[translationOf(language) ?? '']?.();
  return loaded?.default ?? {};
}

const translationOf = (language: CommerceLanguage): string | undefined =>
  Object.keys(translations).find((known) => tryResolveLanguage(known) === language);

function createI18n(language: CommerceLanguage): { instance: CommerceI18n; ready: Promise<void> } {
  let translated: Messages = {};
  let added: Messages = {};
  let isInitialized = translationOf(language) === undefined;
  const compose = () =>
    createTexts([
      { locale: language, messages: { ...translated, ...added } },
      { locale: 'en', messages: english },
    ]);
  const texts = createCell(compose());
  const load = async () => {
    // If the file can't be read, English stays, and whoever waits goes on.
    translated = await loadMessages(language).catch(() => ({}));
    isInitialized = true;
    texts.set(compose());
  };
  return {
    instance: {
      language,
      get isInitialized() {
        return isInitialized;
      },
      texts,
      addTexts(more) {
        added = { ...added, ...more };
        texts.set(compose());
      },
    },
    ready: isInitialized ? Promise.resolve() : load(),
  };
}

const byLanguage = new Map<CommerceLanguage, ReturnType<typeof createI18n>>();

/** One for each language, for the life of the page. */
export function getCommerceI18n(language: CommerceLanguage): ReturnType<typeof createI18n> {
  const known = byLanguage.get(language) ?? createI18n(language);
  byLanguage.set(language, known);
  return known;
}
