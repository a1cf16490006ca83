// A card sends the Bot fixed English in the user's name, around values that came from outside.

const MOST_CHARACTERS = 200;

/** A value for a sentence of a request: on one line, bounded, without invisible characters or a tag of its own. */
export function cleanRequestText(value: string, mostCharacters = MOST_CHARACTERS): string {
  const line = value
    .toWellFormed()
    .replace(/(?![\u200c\u200d])\p{Cf}/gu, '')
    .replace(/[\s\p{Cc}]+/gu, ' ')
    .replaceAll('<', '‹')
    .trim();
  const characters = Array.from(line);
  return characters.length <= mostCharacters ? line : `${characters.slice(0, mostCharacters - 1).join('')}…`;
}

/** Data for the Bot, in a tag that no value can close. */
export const requestTag = (tag: string, data: object): string =>
  `<${tag}>${JSON.stringify(data).replaceAll('<', '\\u003c')}</${tag}>`;
