import type { EnglishText } from '../build/englishTexts.ts';
import { type Reader, readersOf } from '../build/messageCatalogs.ts';

/**
 * What a language lacks of a reader's texts, if it was translated for that reader at all. Texts that another reader
 * shows too don't tell.
 */
export function forgottenBy(
  reader: Reader,
  english: readonly EnglishText[],
): (isTranslated: (id: string) => boolean) => string[] {
  const idsWhere = (isWanted: (readers: readonly Reader[]) => boolean) =>
    new Set(english.filter(({ file }) => isWanted(readersOf(file))).map(({ id }) => id));
  const shown = idsWhere((readers) => readers.includes(reader));
  const own = shown.difference(idsWhere((readers) => readers.some((one) => one !== reader)));
  return (isTranslated) => ([...own].some(isTranslated) ? [...shown].filter((id) => !isTranslated(id)) : []);
}
