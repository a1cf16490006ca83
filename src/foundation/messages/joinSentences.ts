/** Joins those that are there. No space follows the full stop of Chinese and Japanese, which has its own. */
export const joinSentences = (sentences: readonly (string | boolean | null | undefined)[]): string =>
  sentences
    .filter(Boolean)
    .join(' ')
    .replace(/(?<=[。！？]) /gu, '');
