import translations from 'translations:pages';
import type { MessageValues } from '../../../foundation/messages/compiledMessage.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { loadTexts } from '../../../foundation/messages/loadTexts.ts';
import { pageTexts as english } from '../../../foundation/messages/pageTexts.ts';
import { createTexts, type RichTexts } from '../../../foundation/messages/texts.ts';
import { createCell, type SnapshotCell } from '../../../foundation/resources/cell.ts';

const englishTexts = createTexts([english]);
const current = createCell<RichTexts>(englishTexts, { name: 'messages.texts' });
const settled = createCell(false, { name: 'messages.settled' });
let wanted = english.locale;
let spoken = englishTexts;

/** The texts of the language in use, and its tag, which dates and numbers follow too. */
export const texts: SnapshotCell<RichTexts> = current;

/** True once the first language's texts are there, or English stands in for them. */
export const hasLanguageSettled: SnapshotCell<boolean> = settled;

/** For texts that code builds. Views use `useTranslate`, so that they follow a change of language. */
export const translate = (id: MessageId, values?: MessageValues): string => texts.get().say(id, values);

/**
 * To be called when something other than the language changes what texts say: views draw them again. `say` stays the
 * same function, so that no effect runs again for it.
 */
export const drawTextsAgain = (): void =>
  current.set({ ...spoken, partsOf: (id, values) => spoken.partsOf(id, values) });

/** When two languages load at once, the one that was asked for last is shown. */
export async function showLanguage(locale: string): Promise<void> {
  wanted = locale;
  const loaded = locale === english.locale ? englishTexts : await loadTexts(locale, english, translations);
  if (wanted !== locale) return;
  spoken = loaded;
  current.set(loaded);
  settled.set(true);
}
