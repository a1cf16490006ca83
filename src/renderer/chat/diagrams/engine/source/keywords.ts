/** `keyword` is in lower case. Only ASCII letters match in either case, so that no look-alike spells a keyword. */
export const matchesKeywordIgnoringCase = (text: string, position: number, keyword: string): boolean =>
  text.slice(position, position + keyword.length).replace(/[A-Z]/g, (letter) => letter.toLowerCase()) ===
  keyword;

/** The keyword that the whole word spells. */
export const keywordOf = <Keyword extends string>(word: string, keywords: readonly Keyword[]) =>
  keywords.find((keyword) => keyword.length === word.length && matchesKeywordIgnoringCase(word, 0, keyword));
