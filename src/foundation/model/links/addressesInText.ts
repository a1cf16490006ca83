const ADDRESS =
  /((?:https?:\/\/|(?<![\w@/.-])www\.)(?:[^\s<>()\]"'`“”„’«»‹›」』】）。，、；：！？،؛؟]|\([^\s<>()\]"'`]*\))+(?<![.,;:!?…*_~]))/gi;

/** A text in pieces. Every second one is a web address, without the punctuation and the marks that follow it there. */
export const splitAtAddresses = (text: string): string[] => text.split(ADDRESS);

/** The web addresses in a text that have a scheme. */
export const addressesInText = (text: string): string[] =>
  splitAtAddresses(text).filter((piece, index) => index % 2 === 1 && /^http/i.test(piece));
