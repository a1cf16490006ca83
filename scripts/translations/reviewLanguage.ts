import type { EnglishText } from '../build/englishTexts.ts';
import { faultOf } from './compareMessages.ts';
import { keyOf, type Translation } from './translationFiles.ts';

export interface LanguageReview {
  /** Translations by the id of their English text. Only these go into a build. */
  sound: Map<string, string>;
  /** Each text once, with the first file that defines it. */
  missing: EnglishText[];
  /** Their English text is gone, or was reworded. */
  stale: Translation[];
  faults: string[];
}

/** Compares the translations of one language after another with the English texts. */
export function reviewerOf(
  english: readonly EnglishText[],
): (translations: readonly Translation[]) => LanguageReview {
  const textOfKey = new Map([...Map.groupBy(english, keyOf)].map(([key, [first]]) => [key, first!]));
  return (translations) => {
    const review: LanguageReview = { sound: new Map(), missing: [], stale: [], faults: [] };
    for (const translation of translations) {
      const { locale, file, key, text } = translation;
      const source = textOfKey.get(key);
      if (!source) {
        review.stale.push(translation);
        continue;
      }
      const isContradicted = (review.sound.get(source.id) ?? text) !== text;
      const fault = isContradicted
        ? 'is translated differently in another file'
        : faultOf(source.text, text, locale);
      if (fault === null) review.sound.set(source.id, text);
      else review.faults.push(`${file}: ${JSON.stringify(key)} ${fault}`);
    }
    review.missing = [...textOfKey.values()].filter(({ id }) => !review.sound.has(id));
    return review;
  };
}
