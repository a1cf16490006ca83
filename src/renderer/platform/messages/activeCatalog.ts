import conversation from 'messages:conversation';
import settings from 'messages:settings';
import shell from 'messages:shell';
import type { Catalog, MessageValues } from '../../../foundation/messages/compiledMessage.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { reportOnce } from '../../../foundation/messages/reportOnce.ts';
import { createTexts, type RichTexts } from '../../../foundation/messages/texts.ts';
import { createCell, type SnapshotCell } from '../../../foundation/resources/cell.ts';

const english: Catalog = { locale: 'en', messages: { ...shell, ...conversation, ...settings } };
const englishTexts = createTexts([english]);
const current = createCell<RichTexts>(englishTexts, { name: 'messages.texts' });
const settled = createCell(false, { name: 'messages.settled' });
let wanted = english.locale;

/** A translation is a file named by its language tag, in the form of the English catalogs. */
const translations = import.meta.glob<Catalog['messages']>('./translations/*.json', { import: 'default' });

/** The texts of the language in use, and its tag, by which dates and numbers go too. */
export const texts: SnapshotCell<RichTexts> = current;

/** True once the first language's texts are there, or English stands in for them. */
export const hasLanguageSettled: SnapshotCell<boolean> = settled;

/** For texts that code builds. Views use `useTranslate`, so that they follow a change of language. */
export const translate = (id: MessageId, values?: MessageValues): string => texts.get().say(id, values);

/** Without a translation the texts stay English, and so do the dates and numbers in them. */
export async function showLanguage(locale: string): Promise<void> {
  wanted = locale;
  const load = translations[`./translations/${locale}.json`];
  if (!load && locale !== english.locale) reportOnce(`There are no texts in "${locale}": English stands in`);
  try {
    const messages = await load?.();
    if (wanted === locale)
      current.set(messages ? createTexts([{ locale, messages }, english]) : englishTexts);
  } finally {
    if (wanted === locale) settled.set(true);
  }
}
