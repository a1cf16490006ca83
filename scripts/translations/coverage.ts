import type { EnglishText } from '../build/englishTexts.ts';
import { type Reader, readersOf } from '../build/messageCatalogs.ts';

/** With fewer of its texts, a page would be in two languages. */
const ENOUGH = 0.95;

/** Whether a language can be spoken. The few texts that it lacks show in English. */
export const isSpoken = (translated: number, missing: number): boolean =>
  translated >= ENOUGH * (translated + missing);

/**
 * What a language lacks of a reader's texts, or null if nobody has begun to translate them. Texts that another reader
 * shows too don't tell.
 */
export function coverageOf(
  reader: Reader,
  english: readonly EnglishText[],
): (isTranslated: (id: string) => boolean) => { missing: number; isSpoken: boolean } | null {
  const idsWhere = (isWanted: (readers: readonly Reader[]) => boolean) =>
    new Set(english.filter(({ file }) => isWanted(readersOf(file))).map(({ id }) => id));
  const shown = idsWhere((readers) => readers.includes(reader));
  const own = shown.difference(idsWhere((readers) => readers.some((one) => one !== reader)));
  return (isTranslated) => {
    if (![...own].some(isTranslated)) return null;
    const missing = [...shown].filter((id) => !isTranslated(id)).length;
    return { missing, isSpoken: isSpoken(shown.size - missing, missing) };
  };
}
