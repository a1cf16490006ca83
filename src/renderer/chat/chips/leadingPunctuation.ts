export const leadingPunctuationOf = (text: string): string =>
  /^[.,;:!?…)\]}'’"”»，。；：！？、）]{1,4}/.exec(text)?.[0] ?? '';
