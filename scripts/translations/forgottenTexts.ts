import type { EnglishText } from '../build/englishTexts.ts';
import { type Reader, readersOf } from '../build/messageCatalogs.ts';

/**
 * What a language lacks of a reader's texts, if it was translated for that reader at all. Texts that another reader
 * shows too don't tell.
 */
export function forgottenTexts(
  reader: Reader,
  english: readonly EnglishText[],
  isTranslated: (id: string) => boolean,
): string[] {
  const isShown = ({ file }: EnglishText) => readersOf(file).includes(reader);
  const shown = new Set(english.filter(isShown).map(({ id }) => id));
  const shared = new Set(
    english.filter((text) => !isShown(text) || readersOf(text.file).length > 1).map(({ id }) => id),
  );
  const isBegun = [...shown.difference(shared)].some(isTranslated);
  return isBegun ? [...shown].filter((id) => !isTranslated(id)) : [];
}
