const UNSPACED: readonly string[] = ['ja', 'zh-CN', 'zh-TW'];

/** What goes between two phrases of a line. Japanese and Chinese use no space. */
export const phraseGap = (language: string): string => (UNSPACED.includes(language) ? '' : ' ');

/** Makes one line of the sentences or phrases that are there. */
export const joinPhrasePieces = (
  language: string,
  pieces: readonly (string | boolean | null | undefined)[],
): string => pieces.filter(Boolean).join(phraseGap(language));
