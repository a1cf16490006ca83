/** Drops case and accents, so that "cafe" finds "Café". */
export const foldText = (text: string, locale?: string): string =>
  (locale ? text.toLocaleLowerCase(locale) : text.toLowerCase())
    .normalize('NFKD')
    .replace(/\p{Mn}/gu, '')
    .replaceAll('ς', 'σ');

/** The folded words of a query, or of a text that is searched. An emoji counts as a word. */
export const searchWords = (text: string, locale?: string): string[] =>
  foldText(text, locale).match(/[\p{L}\p{N}\p{M}]+|\p{Extended_Pictographic}/gu) ?? [];
