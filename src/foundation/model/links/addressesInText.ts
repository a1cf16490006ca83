/**
 * What ends an address in running text without a blank: punctuation, brackets and quotes of any script but the Latin
 * one, which addresses have themselves. An apostrophe is left to the reader.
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
