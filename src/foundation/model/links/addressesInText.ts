const ADDRESS = /https?:\/\/[^\s<>)\]"'`“”„’«»‹›」』】）。，、；：！？،؛؟]+/g;

/** The web addresses in a text, without the punctuation and the marks that follow them there. */
export const addressesInText = (text: string): string[] =>
  (text.match(ADDRESS) ?? []).map((address) => address.replace(/[.,;:!?…*_~]+$/, ''));
