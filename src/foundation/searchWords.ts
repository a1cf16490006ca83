/** These letters hold no accent that could be dropped, and in Turkish "Irmak" begins with the key "ı". */
const PLAIN_LETTERS = new Map(
  Object.entries({ ı: 'i', ł: 'l', ø: 'o', đ: 'd', ß: 'ss', æ: 'ae', œ: 'oe', ς: 'σ' }),
);

/** Drops case and accents, so that "cafe" finds "Café". */
export const foldText = (text: string, locale?: string): string =>
  (locale ? text.toLocaleLowerCase(locale) : text.toLowerCase())
    .normalize('NFKD')
    .replace(/\p{Mn}/gu, '')
    .replace(/[ıłøđßæœς]/g, (letter) => PLAIN_LETTERS.get(letter)!);

/** The folded words of a query, or of a text that is searched. An emoji counts as a word. */
export const searchWords = (text: string, locale?: string): string[] =>
  foldText(text, locale).match(/[\p{L}\p{N}\p{M}]+|\p{Extended_Pictographic}/gu) ?? [];
