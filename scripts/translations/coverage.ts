import type { EnglishText } from '../build/englishTexts.ts';
import { type Reader, readersOf } from '../build/messageCatalogs.ts';

/** With fewer of its texts, a page would be in two languages. */
const ENOUGH = 0.95;

/** Whether a language can be spoken. The few texts that it lacks show in English. */
export const isTranslatedEnough = (translated: number, missing: number): boolean =>
  translated >= ENOUGH * (translated + missing);

/** How many of a reader's texts a language lacks, and whether it can be spoken all the same. */
export function coverageOf(
  reader: Reader,
  english: readonly EnglishText[],
): (isTranslated: (id: string) => boolean) => { missing: number; isSpoken: boolean } {
  const shown = new Set(english.filter(({ file }) => readersOf(file).includes(reader)).map(({ id }) => id));
  return (isTranslated) => {
    const missing = [...shown].filter((id) => !isTranslated(id)).length;
    return { missing, isSpoken: isTranslatedEnough(shown.size - missing, missing) };
  };
}
