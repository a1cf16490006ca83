/**
 * Characters that end an address in running text even without a blank: punctuation, brackets and quotes outside ASCII,
 * since addresses themselves use those of ASCII. Apostrophes are left to the code that uses this.
 */
export const ADDRESS_END = /[[\p{Terminal_Punctuation}\p{Ps}\p{Pe}\p{Pi}\p{Pf}]--[\0-\x7F‘’]]/v;

const ADDRESS = new RegExp(
  `((?:https?://|(?<![\\w@\\/.\\-])www\\.)(?:[^\\s<>\\(\\)\\]"'\`’${ADDRESS_END.source}]|\\([^\\s<>\\(\\)\\]"'\`]*\\))+(?<![.,;:!?…*_~]))`,
  'giv',
);

/** A text in pieces. Every second one is a web address, without the punctuation and the marks that follow it there. */
export const splitAtAddresses = (text: string): string[] => text.split(ADDRESS);

/** The web addresses in a text that have a scheme. */
export const addressesInText = (text: string): string[] =>
  splitAtAddresses(text).filter((piece, index) => index % 2 === 1 && /^http/i.test(piece));
